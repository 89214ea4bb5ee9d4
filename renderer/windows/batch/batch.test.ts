/*
 * Checks how a batch changes as columns and tables are picked, renamed, fetched, saved and opened
 * again. Small helpers build the picks, and many expectations compare one string of fields and
 * titles. The tests share `twoColumns` and `table`, which works because a batch is replaced
 * instead of changed. Their cell arrays are shared, too: once `createBatchFromElement` has
 * received such an array, `countRows` ignores it for the rest of the run.
 */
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
const createPickedColumn = (title?: string, tabUrl = 'shop') => ({
  ...origin,
  path: { produceType: 'similar' as const, values: [{ title, tabUrl, value: [{ text: 'x' }] }] },
})
const addColumn = (batch: Batch, title?: string, position?: ColumnPosition) =>
  addPickedColumn(batch, createPickedColumn(title), position) ?? emptyBatch
const describeColumns = (batch?: Batch) =>
  batch?.columns.map(({ field, title }) => `${field}:${title}`).join(' ')
const twoColumns = addColumn(addColumn(emptyBatch, 'one'), 'two')
const createPickedTable = (titles: (string | undefined)[], xpath = '//table', tabUrl = 'shop') => ({
  ...origin,
  path: {
    tableData: { xpath, tabUrl, values: titles.map((title) => ({ title, value: ['1', '2'] })) },
  },
})
/**
 * The second column is displayed as B, but `table.table.values` still holds undefined as its
 * heading. Later picks are compared with these original headings, not with the displayed titles.
 */
const table = replaceByWholeTable(emptyBatch, createPickedTable(['No.', undefined]))

/**
 * The path makes a round trip through its attribute form. `isSameTable` compares paths as text, so
 * a path that comes back in another form must still count as the same position.
 */
const editedTable = {
  ...table,
  table: { ...table.table, ...attrsToWebElement(webElementToAttrs(table.table)) },
}

// Left of index 1 and right of index 0 both insert at index 1, so the results are equal. Without a
// side, the old column is removed. Fields follow the new positions, so `two` moves from B to C.
test.each<[string, ColumnPosition | undefined, string]>([
  ['no position', undefined, 'A:one B:two C:new'],
  ['left of an existing column', { index: 1, side: 'left' }, 'A:one B:new C:two'],
  ['right of an existing column', { index: 0, side: 'right' }, 'A:one B:new C:two'],
  ['in place of an existing column', { index: 0 }, 'A:new B:two'],
])(
  'addPickedColumn inserts a column at the given position, or at the end without a position: %s',
  (_name, position, expected) => {
    expect(describeColumns(addColumn(twoColumns, 'new', position))).toBe(expected)
  },
)

test('columns without a title are named A, B, C by their position, even after a column is deleted', () => {
  const three = addColumn(addColumn(addColumn(emptyBatch), 'Price'))
  // Deleting the first column moves the untitled third one from C to B. Its title C equals its old
  // field, so it is created anew; otherwise the next column added would be a second C.
  const rest = replaceColumns(three, three.columns.slice(1))
  expect(describeColumns(rest)).toBe('A:Price B:B')
  expect(describeColumns(addColumn(rest))).toBe('A:Price B:B C:C')
})

test('if a column title on the web page looks like a column letter, such as "ID", the title is kept', () => {
  // As a column letter, ID would be column 238. `replaceColumns` treats a title as an old letter
  // only within one place of the current position, here A, B or C, so ID stays.
  const columns = ['Name', 'ID'].map((title) => ({ title, field: title }))
  expect(replaceColumns(emptyBatch, columns).columns.map(({ title }) => title)).toEqual(['Name', 'ID'])
  const picked = { ...origin, path: { tableData: { values: columns } } }
  expect(replaceByWholeTable(emptyBatch, picked).columns.map(({ title }) => title)).toEqual(['Name', 'ID'])
})

test('addPickedColumn returns undefined if the new column belongs to another web page', () => {
  for (const batch of [twoColumns, table]) {
    expect(addPickedColumn(batch, createPickedColumn('far', 'elsewhere'))).toBeUndefined()
  }
  expect(createElementData(addColumn(table, 'new'))?.path).toMatchObject({
    produceType: 'similar',
    values: [{ title: 'new' }],
  })
  expect(createElementData(addColumn(table, 'new'))?.path.xpath).toBeUndefined()
})

test('applyHeaders sets the titles of existing columns and of columns that are added later', () => {
  const batchWithHeaders = applyHeaders(emptyBatch, ['Name', 'Price'])
  expect(createElementData(batchWithHeaders)).toBeUndefined()
  expect(describeColumns(addColumn(addColumn(addColumn(batchWithHeaders))))).toBe('A:Name B:Price C:C')
  // A title list that is too short clears the remaining titles: `two` becomes B.
  expect(describeColumns(applyHeaders(twoColumns, ['Name']))).toBe('A:Name B:B')
})

test.each([
  ['same table', table, createPickedTable(['No.', undefined]), 'A:Order B:B'],
  [
    'next page of the same table',
    table,
    createPickedTable(['No.', undefined], '//table', 'shop?page=2#top'),
    'A:Order B:B',
  ],
  ['same table after its path was edited', editedTable, createPickedTable(['No.', undefined]), 'A:Order B:B'],
  ['table at another position', table, createPickedTable(['No.', undefined], '//div/table'), 'A:No. B:B'],
  ['other table at the same position', table, createPickedTable(['Name', 'Price']), 'A:Name B:Price'],
  ['table instead of a list', twoColumns, createPickedTable(['Name', 'Price']), 'A:Name B:Price'],
])(
  'an edited column title is kept only if the user selects the same table again: %s',
  (_, former, picked, expected) => {
    const edited = changeColumn(former, 0, { title: 'Order' })
    // A fetch with the renamed columns must not overwrite the headings in `table.values`. If Order
    // were stored there, it would no longer match the heading No. of the repeated pick, and the
    // edited title would be lost.
    const fetched = applyFetchedData(edited, { produceType: edited.type, values: [...edited.columns] })
    expect(describeColumns(replaceByWholeTable(fetched, picked))).toBe(expected)
  },
)

test('if the user first selects headers and then a table, the headers replace titles such as "Column1"', () => {
  const batchWithHeaders = applyHeaders(emptyBatch, ['Name', 'Price'])
  expect(
    describeColumns(replaceByWholeTable(batchWithHeaders, createPickedTable(['Column1', 'Column2']))),
  ).toBe('A:Name B:Price')
  // Headers are assigned by position, not used up in turn. Date takes the first place, so the
  // second column gets Price rather than Name.
  expect(describeColumns(addColumn(addColumn(batchWithHeaders, 'Date')))).toBe('A:Date B:Price')
})

test('if the user selects a saved table again, the table keeps its edited column titles', () => {
  const saved = createElementData(changeColumn(table, 0, { title: 'Order' }))
  // `createBatchFromElement` leaves out the original headings, so after opening, the position
  // alone decides whether it is the same table.
  const opened = saved && createBatchFromElement(saved)
  expect(describeColumns(opened && replaceByWholeTable(opened, createPickedTable(['No.', undefined])))).toBe(
    'A:Order B:B',
  )
})

test('if a table is updated, saved and opened again, the table keeps its edited column titles', () => {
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
  // `applyFetchedData` drops this field before it merges the response into the table description,
  // so it isn't saved with the element.
  expect(saved?.path).not.toHaveProperty('openSourcePage')
  const opened = saved && createBatchFromElement(saved)
  expect(opened?.columns).toMatchObject([{ title: 'Order' }, { title: 'B' }])
  expect(opened?.table?.checkType).toBe('customization')
})

test('if a saved table is opened, its outdated cell values are hidden, but kept in the saved data', () => {
  const saved = createElementData(twoColumns)
  // Renaming copies the column but keeps the same `value` array. Stored cells are recognized by
  // the identity of this array, so a copied array would make the outdated cells visible.
  const renamed = saved && changeColumn(createBatchFromElement(saved), 0, { title: 'Order' })
  expect(countRows(renamed?.columns ?? [])).toBe(0)
  expect(renamed && createElementData(renamed)?.path.values).toMatchObject([
    { title: 'Order', value: [{ text: 'x' }] },
    { title: 'two', value: [{ text: 'x' }] },
  ])
})

test('setColumnRule replaces a rule without changing the order of the rules', () => {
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
  // One cell with `href` is enough. This check has to precede `createBatchFromElement` below,
  // which marks the same `value` array as stored and so hides its attributes.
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
