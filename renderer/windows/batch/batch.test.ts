import type { BatchColumn } from '@common/batch-protocol'
import { expect, test } from 'vitest'
import { attrsToWebElement, webElementToAttrs } from '@/automation/picking/element-path'
import {
  createElementData,
  emptyBatch,
  countRows,
  createBatchFromElement,
  changeColumn,
  replaceColumns,
  applyFetchedData,
  applyHeaders,
  addPickedColumn,
  replaceByWholeTable,
  type Batch,
  type ColumnPosition,
} from './batch'
import { getExistingCellAttributes, displayCellAttribute, setColumnRule } from './column-rules'

const origin = { app: 'chrome', type: 'web', version: '1', picker_type: 'BATCH' }
const similar = (title?: string, tabUrl = 'shop') => ({
  ...origin,
  path: { produceType: 'similar' as const, values: [{ title, tabUrl, value: [{ text: 'x' }] }] },
})
const add = (batch: Batch, title?: string, place?: ColumnPosition) =>
  addPickedColumn(batch, similar(title), place) ?? emptyBatch
const outline = (batch?: Batch) => batch?.columns.map(({ field, title }) => `${field}:${title}`).join(' ')
const two = add(add(emptyBatch, 'one'), 'two')
const pickedTable = (titles: (string | undefined)[], xpath = '//table', tabUrl = 'shop') => ({
  ...origin,
  path: {
    tableData: { xpath, tabUrl, values: titles.map((title) => ({ title, value: ['1', '2'] })) },
  },
})
const table = replaceByWholeTable(emptyBatch, pickedTable(['No.', undefined]))

const editedTable = {
  ...table,
  table: { ...table.table, ...attrsToWebElement(webElementToAttrs(table.table)) },
}

test.each<[string, ColumnPosition | undefined, string]>([
  ['at the end', undefined, 'A:one B:two C:new'],
  ['to the left', { index: 1, side: 'left' }, 'A:one B:new C:two'],
  ['to the right', { index: 0, side: 'right' }, 'A:one B:new C:two'],
  ['in the place of another', { index: 0 }, 'A:new B:two'],
])('a picked column goes %s', (_name, place, expected) => {
  expect(outline(add(two, 'new', place))).toBe(expected)
})

test('columns without a name of their own are named by their places, also after one was deleted', () => {
  const three = add(add(add(emptyBatch), 'Price'))
  const rest = replaceColumns(three, three.columns.slice(1))
  expect(outline(rest)).toBe('A:Price B:B')
  expect(outline(add(rest))).toBe('A:Price B:B C:C')
})

test("headings of the page that the engine's fields repeat are no places", () => {
  const columns = ['Name', 'ID'].map((title) => ({ title, field: title }))
  expect(replaceColumns(emptyBatch, columns).columns.map(({ title }) => title)).toEqual(['Name', 'ID'])
  const picked = { ...origin, path: { tableData: { values: columns } } }
  expect(replaceByWholeTable(emptyBatch, picked).columns.map(({ title }) => title)).toEqual(['Name', 'ID'])
})

test('a column from another page is refused; one picked after a whole table begins anew', () => {
  for (const batch of [two, table]) {
    expect(addPickedColumn(batch, similar('far', 'elsewhere'))).toBeUndefined()
  }
  expect(createElementData(add(table, 'new'))?.path).toMatchObject({
    produceType: 'similar',
    values: [{ title: 'new' }],
  })
  expect(createElementData(add(table, 'new'))?.path.xpath).toBeUndefined()
})

test('headers name the columns, also those that are picked later, but are nothing to save', () => {
  const headed = applyHeaders(emptyBatch, ['Name', 'Price'])
  expect(createElementData(headed)).toBeUndefined()
  expect(outline(add(add(add(headed))))).toBe('A:Name B:Price C:C')
  expect(outline(applyHeaders(two, ['Name']))).toBe('A:Name B:B')
})

test.each([
  ['the same table', table, pickedTable(['No.', undefined]), 'A:Order B:B'],
  ['its next page', table, pickedTable(['No.', undefined], '//table', 'shop?page=2#top'), 'A:Order B:B'],
  ['after its element was edited', editedTable, pickedTable(['No.', undefined]), 'A:Order B:B'],
  ['another place', table, pickedTable(['No.', undefined], '//div/table'), 'A:No. B:B'],
  ['another table in its place', table, pickedTable(['Name', 'Price']), 'A:Name B:Price'],
  ['a table after a list', two, pickedTable(['Name', 'Price']), 'A:Name B:Price'],
])('an edited title stays only when the same table is read again: %s', (_, former, picked, expected) => {
  const edited = changeColumn(former, 0, { title: 'Order' })
  const fetched = applyFetchedData(edited, { produceType: edited.type, values: [...edited.columns] })
  expect(outline(replaceByWholeTable(fetched, picked))).toBe(expected)
})

test('headers that were picked before any data name the whole table, and columns without a heading of their own', () => {
  const headed = applyHeaders(emptyBatch, ['Name', 'Price'])
  expect(outline(replaceByWholeTable(headed, pickedTable(['Column1', 'Column2'])))).toBe('A:Name B:Price')
  expect(outline(add(add(headed, 'Date')))).toBe('A:Date B:Price')
})

test('a stored table that is picked again keeps its titles', () => {
  const saved = createElementData(changeColumn(table, 0, { title: 'Order' }))
  const opened = saved && createBatchFromElement(saved)
  expect(outline(opened && replaceByWholeTable(opened, pickedTable(['No.', undefined])))).toBe('A:Order B:B')
})

test('a table keeps its titles and its way of matching through fetching, saving and opening', () => {
  const edited = replaceColumns({ ...table, table: { ...table.table, checkType: 'customization' } }, [
    { title: 'Order' },
    {},
  ])
  const fetched = applyFetchedData(edited, {
    produceType: 'table',
    openSourcePage: true,
    values: [{ title: 'No.', value: ['3'] }, { value: ['b'] }],
  })
  const saved = createElementData(fetched)
  expect(saved).toMatchObject({
    ...origin,
    path: {
      produceType: 'table',
      checkType: 'customization',
      xpath: '//table',
      values: [{ title: 'Order', value: ['3'], filterConfig: [] }, { title: 'B' }],
    },
  })
  expect(saved?.path).not.toHaveProperty('openSourcePage')
  const opened = saved && createBatchFromElement(saved)
  expect(opened?.columns).toMatchObject([{ title: 'Order' }, { title: 'B' }])
  expect(opened?.table?.checkType).toBe('customization')
})

test('the cells of a stored element are saved again, and shown only once the page has answered', () => {
  const saved = createElementData(two)
  const renamed = saved && changeColumn(createBatchFromElement(saved), 0, { title: 'Order' })
  expect(countRows(renamed?.columns ?? [])).toBe(0)
  expect(renamed && createElementData(renamed)?.path.values).toMatchObject([
    { title: 'Order', value: [{ text: 'x' }] },
    { title: 'two', value: [{ text: 'x' }] },
  ])
})

test('a changed rule keeps its place, and a cell without the attribute shown is empty', () => {
  const column: BatchColumn = {
    value: [
      { text: 'a', attrs: { text: 'a', href: '/a' } },
      { text: 'b', attrs: { text: 'b' } },
    ],
    colDataProcessConfig: [
      { processType: 'Trim', isEnable: 1, parameters: [] },
      { processType: 'ExtractNum', isEnable: 1, parameters: [] },
    ],
  }
  expect(setColumnRule(column, { processType: 'Trim', isEnable: 0, parameters: [] })).toMatchObject([
    { processType: 'Trim', isEnable: 0 },
    { processType: 'ExtractNum' },
  ])
  expect(getExistingCellAttributes(column)).toEqual(['text', 'href'])
  expect(displayCellAttribute(column, 'href')).toMatchObject({
    value_type: 'href',
    value: [{ text: '/a' }, { text: '' }],
  })
  // The preview hides saved cells until the engine has read the web page again. If the user could already
  // choose another attribute for a column, only this column would be displayed.
  const stored = createBatchFromElement({ ...origin, path: { produceType: 'similar', values: [column] } })
  expect(stored.columns.flatMap(getExistingCellAttributes)).toEqual([])
})
