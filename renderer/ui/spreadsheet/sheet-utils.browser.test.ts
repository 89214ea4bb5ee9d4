import { CFB, utils, write } from '@e965/xlsx'
import type { ICellData } from '@univerjs/presets'
import { afterEach, expect, test, vi } from 'vitest'
import { message } from '@/foundation/page/feedback'
import { getCellValue } from './cell-value'
import { CSV_PREFIX, sheetUtils, createWorkbookSnapshot } from './sheet-utils'
import type { WorkbookSnapshot } from './workbook'

const { exportToCsvFile, exportToExcelFile, importExcelFile, transformExcelToSnapshot } = sheetUtils

const prices: WorkbookSnapshot = {
  sheetOrder: ['b', 'a'],
  sheets: {
    a: { id: 'a', cellData: { 0: { 1: { v: 'Pear' } } } },
    b: {
      id: 'b',
      name: 'Prices',
      cellData: {
        0: { 0: { v: 'Apple, red' }, 2: { v: 3.5 } },
        2: { 0: { v: 1, t: 3 }, 1: { v: '=1+1' } },
      },
    },
  },
}

/** Returns the name of each sheet, together with the cell values. */
function valuesOf({ sheetOrder = [], sheets = {} }: WorkbookSnapshot) {
  return sheetOrder.map((id) => {
    const rows = Object.values(sheets[id]?.cellData ?? {})
    return [
      sheets[id]?.name,
      rows.map((cells) => Object.values<ICellData>(cells).map((cell) => getCellValue(cell, () => null))),
    ]
  })
}

function chooseInFileDialog(file: File): void {
  vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer()
    chosen.items.add(file)
    this.files = chosen.files
    this.dispatchEvent(new Event('change'))
  })
}

afterEach(() => void vi.restoreAllMocks())

test('exportToCsvFile returns a separate CSV text for each sheet of a workbook', async () => {
  expect(await exportToCsvFile(prices)).toEqual({
    Prices: 'data:text/csv;charset=utf-8,"Apple, red",,3.5\r\ntrue,=1+1\r\n',
    Sheet2: 'data:text/csv;charset=utf-8,,Pear\r\n',
  })
  await expect(exportToCsvFile({})).rejects.toThrow('No csv content returned')
})

test('exportToCsvFile writes a field for every cell of a row, even if the cell is empty', async () => {
  const rows = [['name', 'city', null], ['Li', null, null], [null, null, null], [], ['Wu', "Xi'an", 'x']]
  expect(await exportToCsvFile(createWorkbookSnapshot('table', [{ name: 'A', rows }]))).toEqual({
    A: "data:text/csv;charset=utf-8,name,city,\r\nLi,,\r\n,,\r\nWu,Xi'an,x\r\n",
  })
})

test('transformExcelToSnapshot restores a workbook that exportToExcelFile has exported', async () => {
  const file = new File([await exportToExcelFile(prices)], 'prices.xlsx')
  expect(valuesOf(await transformExcelToSnapshot(file))).toEqual([
    ['Prices', [['Apple, red', 3.5], [], [true, '=1+1']]],
    ['Sheet2', [['Pear']]],
  ])
  await expect(exportToExcelFile({})).rejects.toThrow('No buffer returned')
})

test.each([
  ['prices.CSV', ''],
  ['prices.txt', 'text/csv'],
])('importExcelFile reads the file %s with the MIME type "%s" as CSV', async (name, type) => {
  chooseInFileDialog(new File(['\ufeffApple,"3 ""big""\nones"\r\n\r\n,007\n'], name, { type }))
  expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', [['Apple', '3 "big"\nones'], ['007']]]])
})

test('importExcelFile converts amounts in a CSV file to numbers, but keeps codes and dates as texts', async () => {
  const text = [
    'Area,Phone,Amount,Date,Share',
    '0571,+86 138 0013 8000,"1,234.50",2026/1/2,12%',
    '10,13800138000,5,02.01.2026,0.5',
    '1E5,330102198805061517,"+1,000.00",1-2,(3)',
  ]
  const rows = [
    ['Area', 'Phone', 'Amount', 'Date', 'Share'],
    ['0571', '+86 138 0013 8000', 1234.5, '2026/1/2', '12%'],
    ['10', '13800138000', 5, '02.01.2026', 0.5],
    ['1E5', '330102198805061517', 1000, '1-2', -3],
  ]
  chooseInFileDialog(new File([text.join('\n')], 'orders.csv'))
  const imported = await importExcelFile()
  expect(valuesOf(imported)).toEqual([['Sheet1', rows]])

  const { Sheet1 = '' } = await exportToCsvFile(imported)
  chooseInFileDialog(new File([Sheet1.slice(CSV_PREFIX.length)], 'again.csv'))
  expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', rows]])
})

test.each([
  [
    'an account number above the amounts',
    ['6222021234567890123', '1250', '-30.50'],
    ['6222021234567890123', 1250, -30.5],
  ],
  ['amounts with plus and minus signs', ['+5', '-3', '10'], [5, -3, 10]],
])(
  'importExcelFile converts the amounts in a CSV column to numbers if the column contains %s',
  async (_, texts, values) => {
    chooseInFileDialog(new File([texts.join('\n')], 'bank.csv'))
    expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', values.map((value) => [value])]])
  },
)

test.each(['xls', 'xlsx'] as const)(
  'importExcelFile reads texts, numbers and dates from an %s file',
  async (bookType) => {
    const sheet = utils.aoa_to_sheet([['007', '苹果', 0.1 + 0.2, { t: 'n', v: 45356, z: 'm/d/yy' }]])
    chooseInFileDialog(
      new File([write(utils.book_new(sheet, '价格'), { type: 'array', bookType })], `prices.${bookType}`),
    )
    expect(valuesOf(await importExcelFile())).toEqual([['价格', [['007', '苹果', 0.3, '2024-03-05']]]])
  },
)

test.each([
  ['html', -300],
  ['txt', -300],
  ['xlml', '-$300.00'],
] as const)(
  'if an .xls file really has the format %s, importExcelFile reads the text "-$300.00" as %j',
  async (bookType, value) => {
    const sheet = utils.aoa_to_sheet([['0571', '-$300.00']])
    chooseInFileDialog(
      new File([write(utils.book_new(sheet, 'Sheet1'), { type: 'string', bookType })], 'export.xls'),
    )
    expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', [['0571', value]]]])
  },
)

const FIELDS = [
  ['No.', 'Debit', 'Credit'],
  [1001, 125000000, 12500000.5],
]
test.each([
  ['tabs', 'No.\tDebit\tCredit\r\n1001\t125,000,000.00\t12,500,000.50\r\n', FIELDS],
  ['tabs if the file has no column headings', '125,000,000.00\t12,500,000.50', [[125000000, 12500000.5]]],
  ['commas if a field ends with a tab', 'No.,Debit,Credit\r\n1001\t,125000000,12500000.5', FIELDS],
  [
    'commas if each code begins with a tab',
    'No.,Debit\r\n\t1001,50.00\r\n\t1002,2.50',
    [
      ['No.', 'Debit'],
      [1001, 50],
      [1002, 2.5],
    ],
  ],
  [
    'tabs if the file begins with several titles',
    'Report\r\n2025\r\nEUR\r\nNo.\tDebit\tCredit\r\n1001\t125,000,000.00\t12,500,000.50',
    [['Report'], [2025], ['EUR'], ...FIELDS],
  ],
  [
    'tabs if some lines begin or end with an empty field',
    'No.\tDebit\tNote\r\n1001\t1,250.00\r\n1002\t2,500.00\tpaid\r\n\t1,300.00',
    [['No.', 'Debit', 'Note'], [1001, 1250], [1002, 2500, 'paid'], [1300]],
  ],
  [
    'tabs if titles and amounts contain commas',
    'Acme Co., Ltd.\r\nMarch 3, 2025\r\nNo.\tDebit\r\n1001\t1,250.00\r\n1002\t2,500.00',
    [['Acme Co., Ltd.'], ['March 3, 2025'], ['No.', 'Debit'], [1001, 1250], [1002, 2500]],
  ],
  [
    'semicolons if the amounts contain commas',
    'Name;Betrag;Notiz\r\nA;1,50\r\nB;2,75;bezahlt\r\nC;3,25',
    [
      ['Name', 'Betrag', 'Notiz'],
      ['A', '1,50'],
      ['B', '2,75', 'bezahlt'],
      ['C', '3,25'],
    ],
  ],
  [
    'tabs if spaces surround each tab',
    'No. \t Debit\r\n1001 \t 1,250.00',
    [
      ['No. ', ' Debit'],
      [1001, 1250],
    ],
  ],
  [
    'semicolons if texts contain more commas',
    'Name;Notiz\r\nA;rot, blau, grau\r\nB;1,5 m',
    [
      ['Name', 'Notiz'],
      ['A', 'rot, blau, grau'],
      ['B', '1,5 m'],
    ],
  ],
  [
    'semicolons if each amount contains a comma and a unit',
    'Kabel;12,50 €\r\nTisch;89,00 €',
    [
      ['Kabel', '12,50 €'],
      ['Tisch', '89,00 €'],
    ],
  ],
  [
    'commas if texts contain more semicolons',
    'Name,Tags\r\nA,x;y;z\r\nB,x;y',
    [
      ['Name', 'Tags'],
      ['A', 'x;y;z'],
      ['B', 'x;y'],
    ],
  ],
  [
    'commas if a tab follows each field',
    'No\t,Name\t,Debit\t\r\n1001\t,Ann\t,12.50\t\r\n1002\t,Bob\t,8.00\t',
    [
      ['No\t', 'Name\t', 'Debit\t'],
      [1001, 'Ann\t', 12.5],
      [1002, 'Bob\t', 8],
    ],
  ],
  [
    'commas if a field contains a tab',
    'Name,Debit\r\nAcme\tLtd,50.00\r\nB,2.50',
    [
      ['Name', 'Debit'],
      ['Acme\tLtd', 50],
      ['B', 2.5],
    ],
  ],
])(
  'importExcelFile splits a text file with the extension .xls into cells at its %s',
  async (_, text, rows) => {
    chooseInFileDialog(new File([text], 'export.xls'))
    expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', rows]])
  },
)

/**
 * Creates an xlsx file with one row. `cells` is the XML of the cells, as another program could have written
 * it.
 */
function workbookOf(cells: string): File {
  const sheet = `<worksheet><sheetData><row r="1">${cells}</row></sheetData></worksheet>`
  const bytes = new Uint8Array(write(utils.book_new(utils.aoa_to_sheet([[0]]), 'S'), { type: 'array' }))
  const archive = CFB.read(bytes, { type: 'array' })
  CFB.utils.cfb_add(archive, '/xl/worksheets/sheet1.xml', new TextEncoder().encode(sheet))
  return new File([CFB.write(archive, { type: 'array', fileType: 'zip' })], 'other.xlsx')
}

test('importExcelFile reads a whole number with 18 digits as text, so that no digits are lost', async () => {
  chooseInFileDialog(workbookOf('<c r="A1" t="n"><v>330102198805061517</v></c><c r="B1"><v>5</v></c>'))
  expect(valuesOf(await importExcelFile())).toEqual([['S', [['330102198805061517', 5]]]])
})

test.each([
  ['<c r="A1" s="1"><f>1+1</f><v /></c>', 1],
  ['<c r="A1"><f>1+1</f></c>', 1],
  ['<c r="A1"><f>1+1</f><v>2</v></c><c r="B1" t="str"><f>""</f><v></v></c>', 0],
])(
  'if an Excel file contains the cells %s, the number of warnings about missing formula results is %i',
  async (cells, times) => {
    const warning = vi.spyOn(message, 'warning').mockImplementation(vi.fn())
    await transformExcelToSnapshot(workbookOf(cells))
    expect(warning).toHaveBeenCalledTimes(times)
  },
)

const inGbk = new Uint8Array([0xd0, 0xd5, 0xc3, 0xfb])

test.each([
  ['names.csv', 'CSV in GBK encoding', [inGbk, ',007']],
  ['names.xls', 'tab-separated text in GBK encoding', [inGbk, '\t007\n']],
  ['names.xls', 'HTML', ['<table><tr><td>姓名</td><td>007</td></tr></table>']],
])(
  'importExcelFile reads Chinese characters from the file %s if its format is %s',
  async (name, _, parts) => {
    chooseInFileDialog(new File(parts, name))
    expect(valuesOf(await importExcelFile())).toEqual([['Sheet1', [['姓名', '007']]]])
  },
)

test.each([
  ['text.xlsx', 'text'],
  ['empty.xls', ''],
  ['damaged.xls', new Uint8Array([0x0d, 0x6e, 0x00, 0xcf, 0x30, 0xff])],
])('importExcelFile throws the error "not a spreadsheet" for the file %s', async (name, content) => {
  chooseInFileDialog(new File([content], name))
  await expect(importExcelFile()).rejects.toThrow('not a spreadsheet')
})
