import type { IWorkbookData } from '@univerjs/presets'

/**
 * A workbook in the data format of the spreadsheet library Univer. An empty object creates a workbook with
 * one empty sheet.
 */
export type WorkbookSnapshot = Partial<IWorkbookData>

export type SheetLocale = 'zhCN' | 'enUS'

/** New value of a cell. Rows and columns are counted from zero. */
export interface CellChange {
  row: number
  column: number
  /** Value of the cell, or null if the cell is empty. */
  value: string | number | boolean | null
}

/** Name and cell values of one sheet, for reading and writing files. */
export interface SheetRows {
  name: string
  /** Cell values by row and column index. Empty rows and cells can be missing. */
  rows: CellChange['value'][][]
}
