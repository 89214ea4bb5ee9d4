/*
 * Operates the spreadsheet component in a real browser, with mouse, keyboard and clipboard, and
 * compares what it reports, stores and exports. Each test gets a fresh sheet from `renderSheet`,
 * which returns only when the component is ready. User input has to arrive at `onCellUpdate`,
 * whereas the stored cells are read through the widget. Cells are drawn on a canvas and can't be
 * found as elements, so clicks use pixel positions. Univer handles much of the input
 * asynchronously, which is why most results are polled.
 */
import { ObjectMatrix } from '@univerjs/presets'
import { range } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, reactive, shallowRef } from 'vue'
import { GlobalModal } from '@/foundation/page/global-modal'
import { unpromptedDialogProps } from '@/foundation/page/unprompted-dialog'
import { withClipboard } from '@/foundation/platform/with-clipboard'
import ConfigProvider from '../frame/ConfigProvider.vue'
import { getSheetRows, sheetUtils, createWorkbookSnapshot } from './sheet-utils'
import { LazySheet } from './lazy-sheet'
import type Sheet from './Sheet.vue'
import type { CellChange, WorkbookSnapshot } from './workbook'

/**
 * The cells are indexed by row and then by column, both from 0. So A1 contains a text and B1 a
 * number.
 */
const prices: WorkbookSnapshot = {
  id: 'prices',
  sheetOrder: ['first'],
  sheets: { first: { id: 'first', name: 'Prices', cellData: { 0: { 0: { v: 'Apple' }, 1: { v: 3.5 } } } } },
}

// On a busy computer, it takes long to load the large spreadsheet library Univer.
vi.setConfig({ testTimeout: 120_000 })

/**
 * A point inside cell A1, relative to the container. The tests reach the next column by adding 160
 * to x and the second row with y = 54. A small x or y, such as 20 or 8, hits the row or column
 * headers instead.
 */
const firstCell = { x: 80, y: 30 }

/** Renders the component with a workbook, and waits until the component is ready. */
async function renderSheet(props: { readonly?: boolean } = {}) {
  // A fixed window size keeps the pixel positions of the cells the same in every run.
  await page.viewport(1000, 750)
  const sheet = shallowRef<InstanceType<typeof Sheet>>()
  const events: string[] = []
  const onCellUpdate = vi.fn<(changes: CellChange[]) => void>()
  const { container } = render({
    render: () =>
      h('div', { style: { height: '300px' } }, [
        h(LazySheet, {
          ref: sheet,
          defaultValue: prices,
          locale: 'enUS',
          ...props,
          onRendered: () => events.push('rendered'),
          onReady: () => events.push('ready'),
          onCellUpdate,
        }),
      ]),
  })
  // Comparing the whole list also checks that each event is emitted once and in this order. The
  // long timeout covers the loading of the library.
  await expect.poll(() => events, { timeout: 100_000 }).toEqual(['rendered', 'ready'])
  if (!sheet.value) throw new Error('The widget cannot be reached')

  // The constant keeps the type without `undefined` inside the function below, which a check of
  // `sheet.value` wouldn't do.
  const widget = sheet.value
  /** Returns a list for each sheet, with one text for each cell, such as "0,0: Apple". */
  const values = () =>
    Object.values(widget.getWorkbookData()?.sheets ?? {}).map(({ cellData }) => {
      const cells: string[] = []
      new ObjectMatrix(cellData).forValue(
        (row, column, cell) => void cells.push(`${row},${column}: ${cell.v}`),
      )
      return cells
    })
  return { widget, values, onCellUpdate, container }
}

/**
 * Types into the selected cell, so the caller has to click a cell first.
 */
async function typeFormula(formula: string): Promise<void> {
  await userEvent.keyboard(formula)
  // If the user types slowly, Univer opens a list of functions. Wait until the list is closed, because it
  // would handle the Enter key.
  await expect.poll(() => document.querySelector('[data-u-comp=sheets-formula-editor]')).toBeNull()
  await userEvent.keyboard('{Enter}')
}

test('if the user edits a cell, the spreadsheet reports the new value, and undo restores the old value', async () => {
  const { widget, values, onCellUpdate, container } = await renderSheet()
  expect(values()).toEqual([['0,0: Apple', '0,1: 3.5']])

  await userEvent.click(container, { position: firstCell })
  // Enter also moves the selection down, so the next text goes into A2 without another click.
  await userEvent.keyboard('Pear{Enter}')
  // The outer brackets are the list of calls, the next ones the arguments of a call, and the inner
  // ones the changes.
  await expect.poll(() => onCellUpdate.mock.calls).toEqual([[[{ row: 0, column: 0, value: 'Pear' }]]])
  await userEvent.keyboard('a{Alt>}{Enter}{/Alt}b{Enter}')
  await expect.poll(() => onCellUpdate.mock.calls.at(-1)).toEqual([[{ row: 1, column: 0, value: 'a\nb' }]])
  // One undo for each of the two edits.
  widget.undo()
  widget.undo()
  await expect.poll(values).toEqual([['0,0: Apple', '0,1: 3.5']])
})

test('if an alert appears while the user is typing in a cell, the cell keeps the typed text', async () => {
  const { values, container } = await renderSheet()
  // Vue Test Utils replaces transitions with stubs by default. With the real ones, the dialog
  // closes as it does for the user, including the time in which it is still visible.
  render(ConfigProvider, { global: { stubs: { transition: false } } })
  await userEvent.click(container, { position: firstCell })
  await userEvent.keyboard('Green ')
  GlobalModal.warning({ ...unpromptedDialogProps, title: 'The disk is full', okText: 'Got it' })
  await page.getByRole('button', { name: 'Got it' }).click()
  await expect.element(page.getByText('The disk is full')).not.toBeInTheDocument()
  // There is no click before this, so the text arrives in the cell only if the editor is still
  // open and has the focus again.
  await userEvent.keyboard('pear{Enter}')
  await expect.poll(values).toEqual([['0,0: Green pear', '0,1: 3.5']])
})

test('updateCellValues writes texts such as 007 and =1+1 into cells without converting them', async () => {
  const { widget, values, onCellUpdate } = await renderSheet()
  // The list covers several rules at once: `null` empties B1, and if a cell occurs twice, the last
  // value wins. The text `=1+1` must not become a formula, nor 1.50 the number 1.5.
  widget.updateCellValues([
    { row: 1, column: 0, value: '007' },
    { row: 1, column: 1, value: '1.50' },
    { row: 0, column: 1, value: null },
    { row: 40, column: 12, value: 'earlier' },
    { row: 40, column: 12, value: '=1+1' },
    { row: 41, column: 0, value: '2026-01-02' },
  ])
  await expect
    .poll(() => values()[0])
    .toEqual(
      expect.arrayContaining(['0,0: Apple', '1,0: 007', '1,1: 1.50', '40,12: =1+1', '41,0: 2026-01-02']),
    )
  // `arrayContaining` accepts additional cells, so the removal of 3.5 needs its own check.
  expect(values()[0]?.join()).not.toContain('3.5')
  // Only changes by the user are reported. Values that the program writes don't come back to it as
  // events.
  expect(onCellUpdate).not.toHaveBeenCalled()
})

test('if the user types the date 2024-03-05 into a cell, the CSV export contains 2024-03-05', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  await userEvent.click(container, { position: firstCell })
  await userEvent.keyboard('2024-03-05{Enter}')
  await expect.poll(() => onCellUpdate.mock.calls).toEqual([[[{ row: 0, column: 0, value: '2024-03-05' }]]])
  await userEvent.keyboard('a{Alt>}{Enter}{/Alt}b{Enter}')
  await expect.poll(() => onCellUpdate.mock.calls.length).toBe(2)
  const exported = async () => (await sheetUtils.exportToCsvFile(widget.getWorkbookData() ?? {})).Prices
  // The expected text starts with the comma that ends the header of the data URL. The second cell
  // is in quotes because it contains a line break.
  expect(await exported()).toContain(',2024-03-05,3.5\r\n"a\nb"')

  // Both cells have left something behind: A1 the date format, A2 a rich text. Neither may affect
  // the new values.
  widget.updateCellValues([
    { row: 0, column: 0, value: 5 },
    { row: 1, column: 0, value: 'c' },
  ])
  expect(await exported()).toContain(',5,3.5\r\nc')
  // In Univer, `p` holds the rich text of a cell. If it remained, the cell could still show the
  // old text instead of `v`.
  expect(widget.getWorkbookData()?.sheets?.first?.cellData?.[1]?.[0]?.p).toBeFalsy()
})

test('a value that the user enters into a cell is reported unchanged, whatever the cell contained before', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  widget.updateCellValues([
    { row: 0, column: 0, value: '0071' },
    { row: 1, column: 0, value: '1-2' },
  ])
  await userEvent.click(container, { position: firstCell })
  // F2 edits the existing text, so 0071 becomes 0072 and must keep its zeros. The second value
  // replaces 1-2 and must not be reported as a date.
  await userEvent.keyboard('{F2}{Backspace}2{Enter}1-3{Enter}')
  // A3 gets a date, is emptied and then gets 100, which must not turn into a date because of the
  // earlier format. A4 then gets a date, and the arrow key selects it again for the paste.
  await userEvent.keyboard('2024-03-05{Enter}{ArrowUp}{Delete}100{Enter}2024-03-05{Enter}{ArrowUp}')
  await withClipboard(async () => {
    // Tabs separate the cells, and the quotes keep the line break inside one cell. The empty cell
    // in the middle was empty before, so only two changes are expected.
    await navigator.clipboard.writeText('7\t\t"a\nb"')
    await userEvent.paste()
    await expect.poll(() => onCellUpdate.mock.calls.at(-1)?.[0]).toHaveLength(2)
  })
  expect(onCellUpdate.mock.calls.map(([changes]) => changes.map(({ value }) => value))).toEqual([
    ['0072'],
    ['1-3'],
    ['2024-03-05'],
    [null],
    [100],
    ['2024-03-05'],
    [7, 'a\nb'],
  ])
})

test('if the user edits a text with several lines in a cell, the text keeps its line breaks', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  // The empty line matters: two line breaks in a row must both survive when the editor converts
  // the text.
  widget.updateCellValues([{ row: 0, column: 0, value: 'a\n\nb' }])
  await userEvent.click(container, { position: firstCell })
  await userEvent.keyboard('{F2}c{Enter}')
  await expect.poll(() => onCellUpdate.mock.calls).toEqual([[[{ row: 0, column: 0, value: 'a\n\nbc' }]]])
})

test('reportTypedText reports the text of a cell that the user is still editing', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  await userEvent.click(container, { position: firstCell })
  await userEvent.keyboard('Pea')
  widget.reportTypedText()
  // Checked without polling, because the report has to be complete when the method returns.
  expect(onCellUpdate.mock.lastCall).toEqual([[{ row: 0, column: 0, value: 'Pea' }]])
  // Typing continues without a click. The result Pear shows that the report hasn't closed the
  // editor.
  await userEvent.keyboard('r')
  widget.reportTypedText()
  expect(onCellUpdate.mock.lastCall).toEqual([[{ row: 0, column: 0, value: 'Pear' }]])
  await userEvent.keyboard('s')
  // The sheet is only 300 px high, so this click is outside it. It ends the editing, and the final
  // text must be reported at once.
  await userEvent.click(document.body, { position: { x: 20, y: 500 } })
  expect(onCellUpdate.mock.lastCall).toEqual([[{ row: 0, column: 0, value: 'Pears' }]])
})

test('if the user deletes a row, the spreadsheet reports every cell whose value has changed', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  widget.updateCellValues([{ row: 1, column: 0, value: 'Pear' }])
  await userEvent.click(container, { position: { x: 20, y: firstCell.y }, button: 'right' })
  await page.getByText('Delete Selected Row').click()
  // Turns each change into a text like `0,0,Pear`. A value of `null` becomes an empty text, as in
  // `0,1,`.
  const reported = () => onCellUpdate.mock.calls.map(([changes]) => changes.map(Object.values).join(' '))
  // Pear moves up from A2 to A1. That changes three cells: A1 has a new value, while B1 and A2 are
  // now empty.
  await expect.poll(reported).toEqual(['0,0,Pear 0,1, 1,0,'])
  widget.undo()
  await expect.poll(() => reported().slice(1)).toEqual(['0,0,Apple 0,1,3.5 1,0,Pear'])
})

test("updateCellValues clears the undo history, so undo doesn't restore a row that was deleted before", async () => {
  const { widget, values, onCellUpdate, container } = await renderSheet()
  await userEvent.click(container, { position: { x: 20, y: firstCell.y }, button: 'right' })
  await page.getByText('Delete Selected Row').click()
  await expect.poll(() => onCellUpdate.mock.calls.length).toBe(1)
  widget.updateCellValues([{ row: 0, column: 0, value: 'written' }])
  // This undo must do nothing. If it restored the deleted row, the written value would move down
  // or disappear.
  widget.undo()
  await userEvent.click(container, { position: { ...firstCell, y: 54 } })
  await userEvent.keyboard('typed{Enter}')
  await expect.poll(values).toEqual([['0,0: written', '1,0: typed']])
})

test('if a formula fills several cells, the spreadsheet reports and exports the results in all these cells', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  widget.updateCellValues([1, 2, null].map((value, row) => ({ row, column: 0, value })))
  // Collects the latest value of each cell, because the results of a formula may be spread over
  // several reports.
  const seen = new Map<string, CellChange['value']>()
  onCellUpdate.mockImplementation((changes) => {
    for (const { row, column, value } of changes) seen.set(`${row},${column}`, value)
  })
  await userEvent.click(container, { position: { x: firstCell.x + 320, y: firstCell.y } })
  await typeFormula('=A1:A3*2')
  // One formula in C1 fills C1 to C3. The empty cell A3 counts as 0, so its result is 0 and not
  // empty.
  await expect.poll(() => Object.fromEntries(seen)).toEqual({ '0,2': 2, '1,2': 4, '2,2': 0 })
  const { Prices } = await sheetUtils.exportToCsvFile(widget.getWorkbookData() ?? {})
  expect(Prices).toContain('1,3.5,2\r\n2,,4\r\n,,0')
  widget.undo()
  // The undo removes a single formula, yet all three cells have to be reported as empty.
  await expect.poll(() => Object.fromEntries(seen)).toEqual({ '0,2': null, '1,2': null, '2,2': null })

  await userEvent.click(container, { position: { x: firstCell.x + 480, y: firstCell.y } })
  await typeFormula('=IF(A1:A3>1,"more","")')
  const texts = () => [0, 1, 2].map((row) => seen.get(`${row},3`) ?? null)
  // A result that is an empty text has to look like an empty cell. It may be reported as `null` or
  // not at all, but not as an empty string.
  await expect.poll(texts).toEqual([null, 'more', null])
})

test('the menu item Text to Number converts selected amounts to numbers, but not codes such as 0571', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  const texts = ['12', '+1,234.50', '￥5.00', '0571']
  widget.updateCellValues(texts.map((value, row) => ({ row, column: 0, value })))
  await userEvent.click(container, { position: firstCell })
  // Three steps down with Shift held extend the selection to all four cells.
  await userEvent.keyboard('{Shift>}{ArrowDown>3/}{/Shift}')
  await userEvent.click(container, { position: firstCell, button: 'right' })
  await page.getByText('Text to Number').click()
  // The fourth text is missing here, because 0571 would lose its leading zero as a number. The
  // other three arrive in a single report.
  const numbers = [12, 1234.5, 5].map((value, row) => ({ row, column: 0, value }))
  await expect.poll(() => onCellUpdate.mock.calls).toEqual([[numbers]])
})

test('if a value is written outside the sheet, the sheet gets more rows and columns', async () => {
  const { widget, values } = await renderSheet()
  const cellData = { 1500: { 30: { v: 'far' } } }
  widget.createWorkbook({ sheetOrder: ['first'], sheets: { first: { id: 'first', cellData } } })
  widget.updateCellValues([{ row: 2500, column: 60, value: 'further' }])
  await expect.poll(values).toEqual([['1500,30: far', '2500,60: further']])
  // The cell needs 2501 rows and 61 columns. The sheet grows further than that, which leaves 199
  // empty rows and 19 empty columns for the user.
  expect(widget.getWorkbookData()?.sheets?.first).toMatchObject({ rowCount: 2700, columnCount: 80 })
})

test('the user can always enter values below and to the right of the existing data', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  // Only the last of the 1000 rows has 20 columns. So Ctrl with the arrow keys leads to the last
  // row first and then to its last cell.
  const rows = range(1000).map((row) => (row === 999 ? range(20) : [row]))
  widget.createWorkbook(createWorkbookSnapshot('long', [{ name: 'Long', rows }]))
  await userEvent.click(container, { position: firstCell })
  await userEvent.keyboard(
    '{Control>}{ArrowDown}{ArrowRight}{/Control}{ArrowRight}a{Tab}b{ArrowDown}c{Enter}d',
  )
  // The first Enter confirms d in row 1001. All 110 together move the selection to row 1111, far
  // below the data.
  await userEvent.keyboard('{Enter>110/}e{Enter}')
  const typed = [
    [999, 20],
    [999, 21],
    [1000, 21],
    [1001, 21],
    [1111, 21],
  ]
  const reported = () => onCellUpdate.mock.calls.flat(2).map(({ row, column }) => [row, column])
  await expect.poll(reported).toEqual(typed)
  // After one undo for each typed value, the rows must equal the original ones, so the additional
  // empty rows and columns don't count as data.
  for (let count = 0; count < typed.length; count++) widget.undo()
  expect(getSheetRows(widget.getWorkbookData() ?? {})).toEqual([{ name: 'Long', rows }])
})

test('if the user deletes the content of a whole column, only the cells with values are reported', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  await userEvent.click(container, { position: { x: firstCell.x + 160, y: 8 } })
  // Ctrl+B first makes the whole column bold, so that cells without a value also get a style.
  // Deleting must not report those cells.
  await userEvent.keyboard('{Control>}b{/Control}{Delete}')
  await expect.poll(() => onCellUpdate.mock.lastCall?.[0]).toEqual([{ row: 0, column: 1, value: null }])
  const { Prices } = await sheetUtils.exportToCsvFile(widget.getWorkbookData() ?? {})
  // The comparison is exact: the cells that have only a style add neither commas nor empty lines.
  expect(Prices).toBe('data:text/csv;charset=utf-8,Apple\r\n')
})

test('if two cells contain ￥0.10 and ¥0.20, the formula SUM returns 0.3 without a rounding error', async () => {
  const { widget, onCellUpdate, container } = await renderSheet()
  await userEvent.click(container, { position: { x: firstCell.x + 320, y: firstCell.y } })
  await withClipboard(async () => {
    // The two amounts use different yen signs, a full-width and a normal one. Both have to be
    // recognized as numbers.
    await navigator.clipboard.writeText('￥0.10\n¥0.20')
    await userEvent.paste()
    await expect.poll(() => onCellUpdate).toHaveBeenCalled()
  })
  await userEvent.keyboard('{ArrowRight}')
  await typeFormula('=SUM(C1:C2)')
  // In floating-point arithmetic, 0.1 + 0.2 is 0.30000000000000004, so the sum has to be rounded
  // before it is reported.
  await expect.poll(() => onCellUpdate.mock.lastCall?.[0]).toEqual([{ row: 0, column: 3, value: 0.3 }])
  const { Prices } = await sheetUtils.exportToCsvFile(widget.getWorkbookData() ?? {})
  expect(Prices).toContain('Apple,3.5,0.1,0.3\r\n')
})

test('createWorkbook replaces the displayed workbook even if the new workbook has the same id', async () => {
  const { widget, values } = await renderSheet()
  // The id stays the same, so the new name is the proof of the replacement. The reactive object
  // also checks that the component accepts a Vue proxy.
  widget.createWorkbook({ ...reactive(prices), name: 'Again' })
  expect(widget.getWorkbookData()?.name).toBe('Again')
  widget.clearAll()
  // The cleared workbook still has one sheet, but without any cells.
  expect(values()).toEqual([[]])
})

test("if a workbook is read-only, the user can't edit its cells or open the context menu", async () => {
  const { values, onCellUpdate, container } = await renderSheet({ readonly: true })
  // A double click would normally open the cell editor, and the typed text would then replace the
  // value.
  await userEvent.dblClick(container, { position: firstCell })
  await userEvent.keyboard('Pear{Enter}')
  await userEvent.click(container, { position: firstCell, button: 'right' })
  expect(values()).toEqual([['0,0: Apple', '0,1: 3.5']])
  expect(onCellUpdate).not.toHaveBeenCalled()
  expect(document.querySelector('[role=dialog], [role=menu]')).toBeNull()
})
