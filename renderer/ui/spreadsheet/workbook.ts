import type { IWorkbookData } from '@univerjs/presets'

/** A whole workbook in the engine's own form; an empty object makes one empty sheet. */
export type WorkbookSnapshot = Partial<IWorkbookData>

export type SheetLocale = 'zhCN' | 'enUS'

/** One changed cell, counted from zero. */
export interface CellChange {
  row: number
  column: number
  /** None when the cell is empty. */
  value: string | number | boolean | null
}
