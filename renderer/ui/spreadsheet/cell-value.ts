import type { ICellData } from '@univerjs/presets'
import type { CellChange } from './workbook'

/** How the engine marks a cell whose 1 or 0 stands for true or false. */
const BOOLEAN_CELL = 3

export function valueOf({ v, t, p }: ICellData): CellChange['value'] {
  if (t === BOOLEAN_CELL) return Boolean(Number(v))
  // A text of several lines is a document, whose lines end in \r and which ends in \n.
  return v ?? p?.body?.dataStream.replace(/\r\n$/, '').replaceAll('\r', '\n') ?? null
}
