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

/** The values of one sheet, as files hold them. */
export interface SheetRows {
  name: string
  /** By position; rows and cells may be missing. */
  rows: CellChange['value'][][]
}
