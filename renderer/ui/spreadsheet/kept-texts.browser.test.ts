import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { LazySheet } from './lazy-sheet'
import { parseCsv } from './csv'
import { CSV_PREFIX, sheetsIn, sheetUtils, toSnapshot } from './sheet-utils'
import type Sheet from './Sheet.vue'
import type { CellChange } from './workbook'

vi.setConfig({ testTimeout: 240_000 })

/** A spreadsheet would take each for a number or a date, or tear it apart. */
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

const place = (row: number, column: number) => ({ x: 100 + column * 160, y: 30 + row * 24 })

/** The texts in the first column of a sheet, and hands that change the others. */
async function showTexts() {
  await page.viewport(1300, 800)
  const sheet = shallowRef<InstanceType<typeof Sheet>>()
  const onReady = vi.fn()
  const reported: CellChange['value'][][] = []
  const onCellUpdate = (changes: CellChange[]) => {
    for (const { row, column, value } of changes) (reported[column] ??= [])[row] = value
  }
  const defaultValue = toSnapshot('texts', SHEETS)
  const { container, unmount } = render({
    render: () =>
      h('div', { style: { height: '600px' } }, [
        h(LazySheet, { ref: sheet, locale: 'enUS', defaultValue, onReady, onCellUpdate }),
      ]),
  })
  await expect.poll(() => onReady.mock.calls.length, { timeout: 100_000 }).toBe(1)
  const widget = sheet.value
  if (!widget) throw new Error('The widget cannot be reached')

  const goTo = (row: number, column: number) => userEvent.click(container, { position: place(row, column) })
  return {
    widget,
    container,
    unmount,
    /** The values that the user's hands have left there. */
    inColumn: (column: number) => expect.poll(() => reported[column] ?? []),
    goTo,
    press: (keys: string) => userEvent.keyboard(keys),
    async choose(column: number) {
      await goTo(0, column)
      await userEvent.keyboard(`{Shift>}${'{ArrowDown}'.repeat(TEXTS.length - 1)}{/Shift}`)
    },
  }
}

/** As Excel puts them there. */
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

test('a text stays what it is, whichever way it comes into a cell', async () => {
  const { widget, inColumn, goTo, press, choose } = await showTexts()

  await goTo(0, 1)
  for (const text of TEXTS) await press(`${text.replace('\n', '{Alt>}{Enter}{/Alt}')}{Enter}`)
  await inColumn(1).toEqual(TEXTS)

  const copy = vi.spyOn(navigator.clipboard, 'write')
  await choose(1)
  await press('{Control>}c{/Control}')
  await goTo(0, 2)
  await press('{Control>}v{/Control}')
  await inColumn(2).toEqual(TEXTS)
  // The engine copies what the cells show.
  const copied = await copy.mock.lastCall?.[0][0]?.getType('text/plain')
  expect(await copied?.text()).toBe(PLAIN_TEXT)

  // What was pasted is chosen.
  await press('{Control>}x{/Control}')
  await goTo(0, 3)
  await press('{Control>}v{/Control}')
  await inColumn(3).toEqual(TEXTS)
  await inColumn(2).toEqual(TEXTS.map(() => null))

  await goTo(0, 4)
  copyFromExcel(TEXTS.map((text) => `<tr><td class=xl65>${text.replace('\n', '<br>\n ')}</td></tr>`))
  await press('{Control>}v{/Control}')
  await inColumn(4).toEqual(TEXTS)

  await goTo(0, 5)
  await navigator.clipboard.writeText(PLAIN_TEXT)
  await press('{Control>}v{/Control}')
  await inColumn(5).toEqual(TEXTS)

  await press('{Delete}')
  await inColumn(5).toEqual(TEXTS.map(() => null))
  widget.undo()
  await inColumn(5).toEqual(TEXTS)
  widget.redo()
  widget.undo()
  await inColumn(5).toEqual(TEXTS)
})

test('a text that is copied stays one in another table', async () => {
  const texts = ['12%', '1.50', 'true', '=1+1', 'a\nb']
  const first = await showTexts()
  first.widget.updateCellValues(texts.map((value, row) => ({ row, column: 1, value })))
  await first.choose(1)
  const copy = vi.spyOn(navigator.clipboard, 'write')
  await first.press('{Control>}c{/Control}')
  await expect.poll(() => copy.mock.settledResults.at(-1)?.type).toBe('fulfilled')
  await first.unmount()

  const { goTo, press, inColumn } = await showTexts()
  await goTo(0, 2)
  // Tests that run beside this one copy too.
  await navigator.clipboard.write(copy.mock.lastCall?.[0] ?? [])
  await press('{Control>}v{/Control}')
  await inColumn(2).toEqual(texts)
})

test('a pasted title over several columns empties the cells that it covers', async () => {
  const { widget, goTo, press, inColumn } = await showTexts()
  await goTo(0, 0)
  copyFromExcel(['<tr><td colspan=2 rowspan=2>Title</td></tr>', '<tr></tr>', '<tr><td>1</td><td>2</td></tr>'])
  await press('{Control>}v{/Control}')
  await inColumn(0).toEqual(['Title', null, 1])
  widget.undo()
  await inColumn(0).toEqual(TEXTS.slice(0, 3))
})

test('a text that is replaced or counted on changes into a text', async () => {
  const { widget, inColumn, choose, container } = await showTexts()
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

  await choose(0)
  await userEvent.dragAndDrop(container, container, {
    // The last row is as high as its two lines.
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

test('a text stays what it is in an exported file, and in an imported one', async () => {
  const workbook = toSnapshot('texts', SHEETS)
  const file = new File([await sheetUtils.exportToExcelFile(workbook)], 'texts.xlsx')
  expect(sheetsIn(await sheetUtils.transformExcelToSnapshot(file))).toEqual(SHEETS)
  const { Texts = '' } = await sheetUtils.exportToCsvFile(workbook)
  expect(parseCsv(Texts.slice(CSV_PREFIX.length)).flat()).toEqual(TEXTS)
})
