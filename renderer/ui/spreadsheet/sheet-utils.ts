import type { ICellData } from '@univerjs/presets'
import { t } from '@/foundation/i18n/i18n'
import { createCell, getCellValue } from './cell-value'
import { formatCsvRecord, parseCsv } from './csv'
import { decodeText } from './decode-text'
import type { CellChange, SheetRows, WorkbookSnapshot } from './workbook'

type Value = CellChange['value']

interface FileChoice {
  onSelect?: (file: File) => void
  onCancel?: () => void
  onError?: (error: unknown) => void
  /** File extensions that the user can choose, separated by commas, such as `.xlsx,.csv`. */
  accept?: string
}

export const CSV_PREFIX = 'data:text/csv;charset=utf-8,'

export function createWorkbookSnapshot(fileName: string, sheets: SheetRows[]): WorkbookSnapshot {
  // Also create cells for empty values (null). Otherwise, the rows of an exported CSV file would have
  // different numbers of fields.
  const toCells = (row: Value[]): Record<number, ICellData> =>
    Object.fromEntries(row.flatMap((value, column) => (value === '' ? [] : [[column, createCell(value)]])))
  const entries = sheets.map(({ name, rows }, index) => {
    const id = `sheet-${index + 1}`
    return [id, { id, name, cellData: { ...rows.map(toCells) } }] as const
  })
  return {
    id: crypto.randomUUID(),
    name: fileName,
    sheetOrder: entries.map(([id]) => id),
    sheets: Object.fromEntries(entries),
  }
}

export function getSheetRows({ sheetOrder = [], sheets = {}, styles = {} }: WorkbookSnapshot): SheetRows[] {
  return sheetOrder.map((id, index) => {
    const rows: Value[][] = []
    for (const [row, cells] of Object.entries(sheets[id]?.cellData ?? {})) {
      for (const [column, cell] of Object.entries<ICellData>(cells)) {
        // Skip cells that only have a format. For example, a column in bold has a cell in every row.
        if (cell?.v === undefined && !cell?.p) continue
        ;(rows[Number(row)] ??= [])[Number(column)] = getCellValue(cell, (id) => styles[id])
      }
    }
    return { name: sheets[id]?.name || `Sheet${index + 1}`, rows }
  })
}

async function readCsv(file: File): Promise<WorkbookSnapshot> {
  const text = decodeText(new Uint8Array(await file.arrayBuffer()))
  // Import this function only when it is needed, because its file also loads the large library Univer.
  const { convertAmountsToNumbers } = await import('./convert-amount-columns')
  return createWorkbookSnapshot(file.name, [
    { name: 'Sheet1', rows: convertAmountsToNumbers(parseCsv(text)) },
  ])
}

async function transformExcelToSnapshot(file: File): Promise<WorkbookSnapshot> {
  const { readExcelFile } = await import('./excel-file')
  const sheets = await readExcelFile(file).catch((cause: unknown) => {
    throw new Error(t('components.spreadsheet.unreadable'), { cause })
  })
  return createWorkbookSnapshot(file.name, sheets)
}

function waitUserSelectExcelFile({ onSelect, onCancel, onError, accept = '.csv' }: FileChoice): void {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.addEventListener('cancel', () => onCancel?.())
  input.addEventListener('change', () => {
    const file = input.files?.[0]
    if (file) onSelect?.(file)
  })
  try {
    input.showPicker()
  } catch (error) {
    onError?.(error)
  }
}

/**
 * Functions that let the user choose a spreadsheet file, and that read and write such files. They only
 * transfer values, no formats or formulas.
 */
export const sheetUtils = {
  waitUserSelectExcelFile,

  /**
   * Lets the user choose a spreadsheet file and reads it. If the user cancels the file dialog, the promise
   * never settles.
   */
  importExcelFile(beforeReading = async () => {}): Promise<WorkbookSnapshot> {
    return new Promise((resolve, reject) => {
      waitUserSelectExcelFile({
        accept: '.xlsx,.xls,.csv',
        onSelect(file) {
          const isCsv = /\.csv$/i.test(file.name) || file.type === 'text/csv'
          resolve(beforeReading().then(() => (isCsv ? readCsv(file) : transformExcelToSnapshot(file))))
        },
        onError: reject,
      })
    })
  },

  async exportToExcelFile(snapshot: WorkbookSnapshot): Promise<Uint8Array<ArrayBuffer>> {
    const sheets = getSheetRows(snapshot)
    if (!sheets.length) throw new Error('No buffer returned')
    const { createExcelFile } = await import('./excel-file')
    return createExcelFile(sheets)
  },

  /**
   * Converts each sheet to CSV. In the result, the names of the sheets are the keys. Each text begins with
   * `CSV_PREFIX`.
   */
  async exportToCsvFile(snapshot: WorkbookSnapshot): Promise<Record<string, string>> {
    const sheets = getSheetRows(snapshot)
    if (!sheets.length) throw new Error('No csv content returned')
    const toText = (rows: Value[][]) => rows.map((row) => formatCsvRecord(Array.from(row))).join('')
    return Object.fromEntries(sheets.map(({ name, rows }) => [name, CSV_PREFIX + toText(rows)]))
  },

  transformExcelToSnapshot,
}
