/*
 * Runs the real data table store against a mocked engine, whose requests normally read and change
 * one in-memory sheet, `stored`, whichever robot is asked for. Before a test, a new store opens
 * `robot` and loads that sheet; the test then replaces some requests by ones that fail, hang or
 * answer late. Many expectations compare `stored`, which is what the engine keeps, with
 * `store.dataTable`, which is what the editor displays. The methods that change the table resolve
 * to `false` on failure instead of rejecting.
 */
import * as api from '@/api/engine/data-table'
import { useRunningStore } from '@/automation/run/running-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { RequestError } from '@/foundation/transport/request-error'
import { message } from '@/ui'
import { range } from 'es-toolkit'
import { createPinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useProcessStore } from '../document/process-store'
import { useSavingStore } from '../document/saving-store'
import { countColumns, updateSheetCells } from './data-table-cells'
import { useDataTableStore } from './data-table-store'
import { keepEditorUpdatedDuringRuns } from './keep-editor-updated-during-runs'

vi.mock('@/api/engine/data-table')

const errorToast = vi.spyOn(message, 'error').mockImplementation(vi.fn())
/**
 * Derives `max_row` and `max_column` in the same way as `updateSheetCells`, so that whole sheets
 * can be compared. For `ROWS`, they are 3 and 2.
 */
const sheetOf = (data: api.CellValue[][]) => ({
  name: 'A',
  data,
  max_row: data.length,
  max_column: countColumns(data),
})
const ROWS = [['a', 'b'], ['c', 'd'], ['e']]

let stored: api.Sheet
let store: ReturnType<typeof useDataTableStore>

beforeEach(async () => {
  vi.clearAllMocks()
  stored = sheetOf(structuredClone(ROWS))
  // Returns a copy, because the store modifies its sheet in place when a cell is edited. With a
  // shared object, a displayed value would look stored even if no request was sent.
  vi.mocked(api.openDataTable).mockImplementation(async () => ({
    sheets: [structuredClone(stored)],
    active_sheet: 'A',
  }))
  vi.mocked(api.updateDataTableCells).mockImplementation(async (_id, updates) =>
    updateSheetCells(stored, updates),
  )
  vi.mocked(api.deleteDataTable).mockImplementation(async () => void (stored = sheetOf([])))
  vi.mocked(api.closeDataTable).mockResolvedValue()
  vi.mocked(api.subscribeDataTable).mockReturnValue(new AbortController())
  // Passing a Pinia instance also makes it the active one, so `useSavingStore()` in the tests and
  // in the store returns the same saving store.
  store = useDataTableStore(createPinia())
  store.open('robot')
  await vi.waitUntil(() => store.dataTable)
})

test('if the user edits a cell below the last row of the data table, missing rows are added', async () => {
  const displayedTable = store.dataTable
  await store.updateDataTableCell([{ row: 4, col: 2, value: 7 }])
  expect(store.dataTable).toBe(displayedTable)
  // Rows 0 to 2 exist. Row 3 is added without cells, and row 4 gets two nulls before the 7 in
  // column 2.
  expect(displayedTable).toEqual(sheetOf([...ROWS, [], [null, null, 7]]))
  expect(store.replacements).toBe(0)
})

test('if 150,000 cells of the data table change at once, all new values are stored', async () => {
  const cells = range(150_000).map((index) => ({
    row: Math.floor(index / 10),
    col: index % 10,
    value: index,
  }))
  expect(await store.updateDataTableCell(cells)).toBe(true)
  expect(stored.data.at(-1)?.at(-1)).toBe(149_999)
})

test.each([
  [
    'an edited cell',
    api.updateDataTableCells,
    () => store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }]),
  ],
  ['an import', api.updateDataTableCells, () => store.importRows([['x']])],
  ['the deletion of all rows', api.deleteDataTable, () => store.clearDataTable()],
])(
  'if the engine rejects %s, the data table shows the stored rows and an error message',
  async (_name, request, act) => {
    // This plain `Error` doesn't count as a rejection by the engine, so the storage reads the
    // table to find out whether the change was made. It finds the old rows and throws the error
    // again.
    vi.mocked(request).mockRejectedValueOnce(new Error('refused'))
    expect(await act()).toBe(false)
    expect([stored.data, store.dataTable?.data]).toEqual([ROWS, ROWS])
    expect(errorToast).toHaveBeenCalledOnce()
  },
)

test('if a change of the data table is stored but the response gets lost, no error is shown', async () => {
  const requestsWithoutResponse = [vi.mocked(api.updateDataTableCells), vi.mocked(api.deleteDataTable)]
  for (const request of requestsWithoutResponse) {
    const handleRequest = request.getMockImplementation()
    request.mockImplementation(async (...args: [string, api.CellUpdate[]]) => {
      await handleRequest?.(...args)
      throw new Error('Network Error')
    })
  }
  // This import sends three requests whose responses are lost: it overwrites the old cells,
  // deletes the table because it would still count 3 rows, and writes the one new row.
  expect(await store.importRows([['x']])).toBe(true)
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
  expect(await store.clearDataTable()).toBe(true)
  expect([stored.data, errorToast.mock.calls]).toEqual([[], []])
})

test('updateDataTableCell returns true for two values of the same cell if the second value was stored', async () => {
  vi.mocked(api.updateDataTableCells).mockImplementation(async (_id, updates) => {
    updateSheetCells(stored, updates)
    throw new Error('Network Error')
  })
  // Afterwards the cell contains `y`. A comparison with both values would fail at `x` and report
  // an error for a change that was stored.
  const values = ['x', 'y'].map((value) => ({ row: 0, col: 0, value }))
  expect(await store.updateDataTableCell(values)).toBe(true)
})

const createRejection = () => new RequestError('Busy', '5001', true)

/**
 * Simulates an engine that rejects all requests to read the data table, until the returned function is
 * called.
 */
function rejectReads(): () => void {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const read = vi.mocked(api.openDataTable).getMockImplementation()
  vi.mocked(api.openDataTable).mockRejectedValue(createRejection())
  return () => void (read && vi.mocked(api.openDataTable).mockImplementation(read))
}

const changes: [string, () => Promise<boolean>][] = [
  ['an edit', () => store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])],
  ['an import', () => store.importRows([['x']])],
  ['a command to delete all rows', () => store.clearDataTable()],
]

test.each(changes)(
  "if the data table couldn't be loaded yet, its stored rows aren't overwritten by %s",
  async (_name, act) => {
    const allowReads = rejectReads()
    store.open('other')
    await vi.advanceTimersByTimeAsync(10_000)
    // No sheets were found for `other` before, so failed reads count as a robot without a table:
    // the state becomes `done`, not `failed`.
    expect([store.reading, store.dataTable]).toEqual(['done', null])
    allowReads()
    // Now `rejectIfRowsUnseen` finds three rows that were not displayed and throws before a
    // request changes anything. The table is then read again and displayed.
    expect(await act()).toBe(false)
    expect([stored.data, store.dataTable?.data]).toEqual([ROWS, ROWS])
  },
)

test("if the data table can't be read again, a failure is reported instead of an empty table", async () => {
  const allowReads = rejectReads()
  store.stopFollowingRun()
  await vi.advanceTimersByTimeAsync(10_000)
  // One sheet was found for `robot` in the setup, so here the same failure is an error.
  expect(store.reading).toBe('failed')
  const isImported = store.importRows([['x']])
  await vi.advanceTimersByTimeAsync(20_000)
  expect([await isImported, stored.data]).toEqual([false, ROWS])
  store.open('robot')
  await vi.advanceTimersByTimeAsync(10_000)
  // Closing and opening the robot doesn't erase the number of sheets found, so a table is still
  // expected.
  expect(store.reading).toBe('failed')
  allowReads()
  store.retry()
  await vi.waitFor(() => expect([store.reading, store.dataTable?.data]).toEqual(['done', ROWS]))
})

// Both changes would look finished if an unreadable table counted as an empty one: it has no rows
// to delete, and a missing cell equals `null`. The storage must therefore throw instead.
test.each([
  ['deleting all rows', () => store.clearDataTable()],
  ['emptying a cell', () => store.updateDataTableCell([{ row: 0, col: 0, value: null }])],
])(
  'if the engine rejects every request for the data table, %s shows an error message',
  async (_name, act) => {
    rejectReads()
    vi.mocked(api.deleteDataTable).mockRejectedValue(createRejection())
    vi.mocked(api.updateDataTableCells).mockRejectedValue(createRejection())
    const isDone = act()
    await vi.advanceTimersByTimeAsync(20_000)
    expect([await isDone, errorToast.mock.calls.length, store.reading]).toEqual([false, 1, 'failed'])
  },
)

test("if an empty data table couldn't be read at first, the first edited cell is still stored", async () => {
  stored = sheetOf([])
  const allowReads = rejectReads()
  store.open('other')
  await vi.advanceTimersByTimeAsync(10_000)
  allowReads()
  await store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
})

test('if a write request gets no response, the data table of another robot is still loaded', async () => {
  vi.mocked(api.updateDataTableCells).mockReturnValueOnce(new Promise(() => {}))
  // Not awaited, because this promise stays pending and blocks the queue of `robot`, including its
  // `closeDataTable` request. `other` has its own queue.
  void store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])
  store.open('other')
  await expect.poll(() => store.reading).toBe('done')
})

test('if the editor is opened during a run, the data table shows the changes of the robot', async () => {
  useProcessStore().setProject({ id: 'robot', name: '', version: 0, isComponent: false })
  useRunningStore().running = 'debug'
  const editor = effectScope()
  editor.run(keepEditorUpdatedDuringRuns)
  onTestFinished(() => editor.stop())
  await vi.waitUntil(() => store.dataTable)
  stored = sheetOf([['written']])
  vi.mocked(api.subscribeDataTable).mock.lastCall?.[1]?.({ event: 'file_changed', data: {} })
  await expect.poll(() => store.dataTable?.data).toEqual([['written']])
})

test.each([
  ['smaller', [['x']]],
  ['larger', [[null, 'x', 1], ['c', 'y'], [true], [2]]],
])(
  'if an imported table is %s than the old data table, only the imported rows are stored',
  async (_name, rows) => {
    await store.importRows(rows)
    // Also compares `max_row` and `max_column`. For the smaller table, writing nulls would leave a
    // sheet of 3 rows and 2 columns, so the old table has to be deleted.
    expect([stored, store.dataTable]).toEqual([sheetOf(rows), sheetOf(rows)])
  },
)

test.each([
  ['a smaller import keeps the other sheet', 'A', () => store.importRows([['x']]), 0],
  ['the command also works without an active sheet', '', () => store.clearDataTable(), 1],
])(
  'if a data table has several sheets, only "Clear All Data" deletes the whole table: %s',
  async (_name, active_sheet, act, deletions) => {
    vi.mocked(api.openDataTable).mockImplementation(async () => ({
      sheets: [structuredClone(stored), { ...sheetOf([[1]]), name: 'Prices' }],
      active_sheet,
    }))
    store.open('robot')
    await expect.poll(() => store.reading).toBe('done')
    expect(await act()).toBe(true)
    expect(api.deleteDataTable).toHaveBeenCalledTimes(deletions)
    // The import leaves nulls in the cells that it has emptied, because deleting the table would
    // delete `Prices` too.
    expect(stored.data.flat().filter((value) => value !== null)).toEqual(deletions ? [] : ['x'])
  },
)

/**
 * Simulates an engine that deletes the old table during an import, but then rejects the given number of
 * attempts to write the new table.
 */
function rejectNewTable(refusals: number): void {
  // The refusals are queued during the deletion, because the import writes once before it, and
  // that write must succeed.
  vi.mocked(api.deleteDataTable).mockImplementationOnce(async () => {
    stored = sheetOf([])
    for (let count = 0; count < refusals; count++) {
      vi.mocked(api.updateDataTableCells).mockRejectedValueOnce(new Error('refused'))
    }
  })
}

test("if the engine rejects an import into the data table, the old table isn't deleted", async () => {
  vi.mocked(api.updateDataTableCells).mockRejectedValueOnce(new Error('refused'))
  expect(await store.importRows([['x']])).toBe(false)
  expect(api.deleteDataTable).not.toHaveBeenCalled()
})

test('if the engine rejects imported rows, the rows are written when the user clicks Retry', async () => {
  // One import uses up both refusals: `writeMissingRows` fails first in the import itself and
  // again in the read that follows the error. The third attempt comes from `retry`.
  rejectNewTable(2)
  expect(await store.importRows([['x']])).toBe(false)
  expect([stored.data, store.reading]).toEqual([[], 'failed'])
  store.retry()
  await expect.poll(() => store.reading).toBe('done')
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
})

test.each([
  ['the save succeeds if the engine accepts the rows', 2, [['x']]],
  ['the save fails if the engine rejects the rows', 4, []],
])(
  'if an import into the data table has failed, saving the robot tries to store the rows again: %s',
  async (_, refusals, expected) => {
    rejectNewTable(refusals)
    await store.importRows([['x']])
    // The first two refusals are already spent. With 4, the attempt made here and the one in the
    // read after its error are refused as well.
    store.storeMissingRows()
    const isSaved = useSavingStore()
      .saveProject()
      .then(
        () => true,
        () => false,
      )
    expect([await isSaved, stored.data]).toEqual([expected.length > 0, expected])
  },
)

test("if an edited cell of the data table can't be stored, saving the robot fails as well", async () => {
  const write = createDeferred<undefined>()
  vi.mocked(api.updateDataTableCells).mockReturnValueOnce(write.promise)
  const outcomes = Promise.allSettled([
    store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }]),
    useSavingStore().saveProject(),
  ])
  write.reject(new Error('refused'))
  // The edit resolves to `false` and so counts as fulfilled. The error reaches the save through
  // `delayNextSave`.
  expect((await outcomes).map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
})

test('if a robot changes the data table 100 times at once, the table is read again only once', async () => {
  store.followRun()
  const report = vi.mocked(api.subscribeDataTable).mock.lastCall?.[1]
  stored = sheetOf([['written']])
  for (let count = 0; count < 100; count++) report?.({ event: 'file_changed', data: {} })
  await expect.poll(() => store.dataTable?.data).toEqual([['written']])
  // One read in the setup and one for the 100 events, which share the read waiting in the queue.
  expect(api.openDataTable).toHaveBeenCalledTimes(2)
})

test("if the robot is closed while its data table is loading, the table isn't displayed", async () => {
  const delayedTable = createDeferred<api.DataTable>()
  vi.mocked(api.openDataTable).mockReturnValueOnce(delayedTable.promise)
  store.open('other')
  store.close()
  delayedTable.resolve({ sheets: [stored], active_sheet: 'A' })
  // The close request waits in the same queue behind the read. Once it is sent, the late table has
  // been handled, and the check below is meaningful.
  await vi.waitFor(() => expect(api.closeDataTable).toHaveBeenCalledWith('other'))
  expect(store.dataTable).toBeNull()
})
