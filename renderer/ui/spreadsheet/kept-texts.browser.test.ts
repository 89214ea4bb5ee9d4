import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { withClipboard } from '@/foundation/platform/with-clipboard'
import { LazySheet } from './lazy-sheet'
import { parseCsv } from './csv'
import { CSV_PREFIX, getSheetRows, sheetUtils, createWorkbookSnapshot } from './sheet-utils'
import type Sheet from './Sheet.vue'
import type { CellChange } from './workbook'

vi.setConfig({ testTimeout: 240_000 })

/** Texts that a spreadsheet program would convert to a number or date, or split into two cells. */
const TEXTS = [
  '0571',
  '330102198805061517',
  '11010119900307123456',
  '1-2',
  '1E5',
  '+8613800138000',
  '2024-03-31',
  'a1\nb',
]

const PLAIN_TEXT = TEXTS.map((text) => (text.includes('\n') ? `"${text}"` : text)).join('\n')
const SHEETS = [{ name: 'Texts', rows: TEXTS.map((text) => [text]) }]

const getCellPosition = (row: number, column: number) => ({ x: 100 + column * 160, y: 30 + row * 24 })

/**
 * Renders a sheet with `TEXTS` in the first column. Returns functions with which a test uses the sheet like a
 * user.
 */
async function showTexts() {
  await page.viewport(1300, 800)
  const sheet = shallowRef<InstanceType<typeof Sheet>>()
  const onReady = vi.fn()
  const reported: CellChange['value'][][] = []
  const onCellUpdate = (changes: CellChange[]) => {
    for (const { row, column, value } of changes) (reported[column] ??= [])[row] = value
  }
  const defaultValue = createWorkbookSnapshot('texts', SHEETS)
  const { container, unmount } = render({
    render: () =>
      h('div', { style: { height: '600px' } }, [
        h(LazySheet, { ref: sheet, locale: 'enUS', defaultValue, onReady, onCellUpdate }),
      ]),
  })
  await expect.poll(() => onReady.mock.calls.length, { timeout: 100_000 }).toBe(1)
  const widget = sheet.value
  if (!widget) throw new Error('The widget cannot be reached')

  const goTo = (row: number, column: number) =>
    userEvent.click(container, { position: getCellPosition(row, column) })
  return {
    widget,
    container,
    unmount,
    /**
     * Waits until the `cellUpdate` events have reported certain values in a column:
     * `inColumn(2).toEqual(values)`.
     */
    inColumn: (column: number) => expect.poll(() => reported[column] ?? []),
    goTo,
    press: (keys: string) => userEvent.keyboard(keys),
    async selectTexts(column: number) {
      await goTo(0, column)
      await userEvent.keyboard(`{Shift>}${'{ArrowDown}'.repeat(TEXTS.length - 1)}{/Shift}`)
    },
  }
}

/** Copies rows of an HTML table to the clipboard, in the same format as Excel. */
function copyFromExcel(rows: string[]): void {
  const html = `<html><head><meta name=ProgId content=Excel.Sheet><style><!-- td {mso-number-format:General;}
    .xl65 {mso-number-format:"\\@";} --></style></head><body><table>${rows.join('')}</table></body></html>`
  const fill = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/html', html)
    event.clipboardData?.setData('text/plain', 'nothing')
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  document.addEventListener('copy', fill, { once: true, capture: true })
  document.execCommand('copy')
}

test("if the user types or pastes a text such as 0571 into a cell, the text isn't converted to a number", async () => {
  const { widget, inColumn, goTo, press, selectTexts } = await showTexts()

  await goTo(0, 1)
  for (const text of TEXTS) await press(`${text.replace('\n', '{Alt>}{Enter}{/Alt}')}{Enter}`)
  await inColumn(1).toEqual(TEXTS)

  const copy = vi.spyOn(navigator.clipboard, 'write')
  await selectTexts(1)
  await withClipboard(async () => {
    await press('{Control>}c{/Control}')
    await goTo(0, 2)
    await press('{Control>}v{/Control}')
    await inColumn(2).toEqual(TEXTS)
  })
  // The plain text in the clipboard is the text that the cells display.
  const copied = await copy.mock.lastCall?.[0][0]?.getType('text/plain')
  expect(await copied?.text()).toBe(PLAIN_TEXT)

  // The pasted cells are selected now, so the next key press cuts them.
  await withClipboard(async () => {
    await press('{Control>}x{/Control}')
    await goTo(0, 3)
    await press('{Control>}v{/Control}')
    await inColumn(3).toEqual(TEXTS)
  })
  await inColumn(2).toEqual(TEXTS.map(() => null))

  await goTo(0, 4)
  await withClipboard(async () => {
    copyFromExcel(TEXTS.map((text) => `<tr><td class=xl65>${text.replace('\n', '<br>\n ')}</td></tr>`))
    await press('{Control>}v{/Control}')
    await inColumn(4).toEqual(TEXTS)
  })

  await goTo(0, 5)
  await withClipboard(async () => {
    await navigator.clipboard.writeText(PLAIN_TEXT)
    await press('{Control>}v{/Control}')
    await inColumn(5).toEqual(TEXTS)
  })

  await press('{Delete}')
  await inColumn(5).toEqual(TEXTS.map(() => null))
  widget.undo()
  await inColumn(5).toEqual(TEXTS)
  widget.redo()
  widget.undo()
  await inColumn(5).toEqual(TEXTS)
})

test('if the user copies cells to another spreadsheet, texts such as 1.50 and =1+1 stay unchanged', async () => {
  const texts = ['12%', '1.50', 'true', '=1+1', 'a\nb']
  const first = await showTexts()
  first.widget.updateCellValues(texts.map((value, row) => ({ row, column: 1, value })))
  await first.selectTexts(1)
  const copy = vi.spyOn(navigator.clipboard, 'write')
  await withClipboard(async () => {
    await first.press('{Control>}c{/Control}')
    await expect.poll(() => copy.mock.settledResults.at(-1)?.type).toBe('fulfilled')
  })
  await first.unmount()

  const { goTo, press, inColumn } = await showTexts()
  await goTo(0, 2)
  // Copy the cells again, because other tests may have used the clipboard since then.
  await withClipboard(async () => {
    await navigator.clipboard.write(copy.mock.lastCall?.[0] ?? [])
    await press('{Control>}v{/Control}')
    await inColumn(2).toEqual(texts)
  })
})

test('if the user pastes a merged cell from Excel, the cells that the merged cell covers become empty', async () => {
  const { widget, goTo, press, inColumn } = await showTexts()
  await goTo(0, 0)
  await withClipboard(async () => {
    copyFromExcel([
      '<tr><td colspan=2 rowspan=2>Title</td></tr>',
      '<tr></tr>',
      '<tr><td>1</td><td>2</td></tr>',
    ])
    await press('{Control>}v{/Control}')
    await inColumn(0).toEqual(['Title', null, 1])
  })
  widget.undo()
  await inColumn(0).toEqual(TEXTS.slice(0, 3))
})

test('if Replace All or the fill handle changes a text such as 0571, the result is still a text', async () => {
  const { widget, inColumn, selectTexts, container } = await showTexts()
  const button = (name: string) => page.getByRole('button', { name, exact: true })

  widget.openFindDialog()
  await button('Advanced Searching & Replace').click()
  await page.getByPlaceholder('Find').fill('1')
  await page.getByPlaceholder('Input Replace String').fill('2')
  await button('Find').click()
  await button('Replace').click()
  await inColumn(0).toEqual(['0572'])
  await button('Replace All').click()
  await button('OK').click()
  const replaced = TEXTS.map((text) => text.replaceAll('1', '2'))
  await inColumn(0).toEqual(replaced)
  await button('Close').click()
  widget.undo()
  widget.undo()
  await inColumn(0).toEqual(TEXTS)

  await selectTexts(0)
  await userEvent.dragAndDrop(container, container, {
    // Drag the fill handle, at the bottom right of the selection. The last row is higher, because its text
    // has two lines.
    sourcePosition: { x: 46 + 160, y: 20 + 24 * 7 + 34 - 1 },
    targetPosition: { x: 300, y: 100 },
  })
  await inColumn(1).toEqual([
    '0572',
    '330102198805061518',
    '11010119900307123457',
    '1-3',
    '1E6',
    '+8613800138001',
    '2024-04-01',
    'a2\nb',
  ])
})

test('if a spreadsheet is exported to Excel or CSV, texts such as 0571 stay unchanged', async () => {
  const workbook = createWorkbookSnapshot('texts', SHEETS)
  const file = new File([await sheetUtils.exportToExcelFile(workbook)], 'texts.xlsx')
  expect(getSheetRows(await sheetUtils.transformExcelToSnapshot(file))).toEqual(SHEETS)
  const { Texts = '' } = await sheetUtils.exportToCsvFile(workbook)
  expect(parseCsv(Texts.slice(CSV_PREFIX.length)).flat()).toEqual(TEXTS)
})
