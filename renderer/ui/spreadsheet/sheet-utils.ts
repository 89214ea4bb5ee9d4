import type { ICellData } from '@univerjs/presets'
import { valueOf } from './cell-value'
import { formatCsvRecord, parseCsv } from './csv'
import type { CellChange, WorkbookSnapshot } from './workbook'

type Value = CellChange['value']

interface SheetRows {
  name: string
  /** By position; rows and cells may be missing. */
  rows: Value[][]
}

interface FileChoice {
  onSelect?: (file: File) => void
  onCancel?: () => void
  onError?: (error: unknown) => void
  /** Extensions, joined by commas. */
  accept?: string
}

const CSV_PREFIX = 'data:text/csv;charset=utf-8,'

function toSnapshot(fileName: string, sheets: SheetRows[]): WorkbookSnapshot {
  const isEmpty = (value: Value) => value === null || value === ''
  const toCells = (row: Value[]): Record<number, ICellData> =>
    Object.fromEntries(row.flatMap((value, column) => (isEmpty(value) ? [] : [[column, { v: value }]])))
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

function sheetsIn({ sheetOrder = [], sheets = {} }: WorkbookSnapshot): SheetRows[] {
  return sheetOrder.map((id, index) => {
    const rows: Value[][] = []
    for (const [row, cells] of Object.entries(sheets[id]?.cellData ?? {})) {
      for (const [column, cell] of Object.entries<ICellData>(cells)) {
        ;(rows[Number(row)] ??= [])[Number(column)] = valueOf(cell)
      }
    }
    return { name: sheets[id]?.name || `Sheet${index + 1}`, rows }
  })
}

/** Dates become texts, since the spreadsheet would show their numbers. */
function dateText(date: Date): string {
  const [day = '', time = ''] = date.toISOString().slice(0, 19).split('T')
  return time === '00:00:00' ? day : `${day} ${time}`
}

async function readCsv(file: File): Promise<WorkbookSnapshot> {
  return toSnapshot(file.name, [{ name: 'Sheet1', rows: parseCsv(await file.text()) }])
}

async function transformExcelToSnapshot(file: File): Promise<WorkbookSnapshot> {
  const { default: readXlsx } = await import('read-excel-file/browser')
  const sheets = await readXlsx(file, { trim: false })
  return toSnapshot(
    file.name,
    sheets.map(({ sheet, data }) => ({
      name: sheet,
      rows: data.map((row) => row.map((value) => (value instanceof Date ? dateText(value) : value))),
    })),
  )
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

/** Spreadsheet files: chosen by the user, read, and written. Only values travel, no formats or formulas. */
export const sheetUtils = {
  waitUserSelectExcelFile,

  /** Stays unsettled when the user chooses no file. */
  importExcelFile(): Promise<WorkbookSnapshot> {
    return new Promise((resolve, reject) => {
      waitUserSelectExcelFile({
        accept: '.xlsx,.xls,.csv',
        onSelect(file) {
          const isCsv = /\.csv$/i.test(file.name) || file.type === 'text/csv'
          resolve(isCsv ? readCsv(file) : transformExcelToSnapshot(file))
        },
        onError: reject,
      })
    })
  },

  async exportToExcelFile(snapshot: WorkbookSnapshot): Promise<Uint8Array<ArrayBuffer>> {
    const sheets = sheetsIn(snapshot)
    if (!sheets.length) throw new Error('No buffer returned')
    const { default: writeXlsx } = await import('write-excel-file/browser')
    // Without gaps, which the converter would stumble over.
    const file = writeXlsx(
      sheets.map(({ name, rows }) => ({
        sheet: name,
        data: Array.from(rows, (row = []) => Array.from(row)),
      })),
    )
    return new Uint8Array(await (await file.toBlob()).arrayBuffer())
  },

  /** One text for each sheet, by its name. */
  async exportToCsvFile(snapshot: WorkbookSnapshot): Promise<Record<string, string>> {
    const sheets = sheetsIn(snapshot)
    if (!sheets.length) throw new Error('No csv content returned')
    const toText = (rows: Value[][]) => rows.map((row) => formatCsvRecord(Array.from(row))).join('')
    return Object.fromEntries(sheets.map(({ name, rows }) => [name, CSV_PREFIX + toText(rows)]))
  },

  transformExcelToSnapshot,
}
