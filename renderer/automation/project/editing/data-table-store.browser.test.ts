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
  store = useDataTableStore(createPinia())
  store.open('robot')
  await vi.waitUntil(() => store.dataTable)
})

test('an edit beyond the last row grows the table, and draws nothing anew', async () => {
  const held = store.dataTable
  await store.updateDataTableCell([{ row: 4, col: 2, value: 7 }])
  expect(store.dataTable).toBe(held)
  expect(held).toEqual(sheetOf([...ROWS, [], [null, null, 7]]))
  expect(store.replacements).toBe(0)
})

test('an inserted row moves more cells than a call takes arguments, and all of them are stored', async () => {
  const cells = range(150_000).map((index) => ({
    row: Math.floor(index / 10),
    col: index % 10,
    value: index,
  }))
  expect(await store.updateDataTableCell(cells)).toBe(true)
  expect(stored.data.at(-1)?.at(-1)).toBe(149_999)
})

test.each([
  ['an edit', api.updateDataTableCells, () => store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])],
  ['an import', api.updateDataTableCells, () => store.importRows([['x']])],
  ['a clearing', api.deleteDataTable, () => store.clearDataTable()],
])('%s that is refused is told, and the stored table read again', async (_name, request, act) => {
  vi.mocked(request).mockRejectedValueOnce(new Error('refused'))
  expect(await act()).toBe(false)
  expect([stored.data, store.dataTable?.data]).toEqual([ROWS, ROWS])
  expect(errorToast).toHaveBeenCalledOnce()
})

test('what was stored without an answer is no failure', async () => {
  const unanswered = [vi.mocked(api.updateDataTableCells), vi.mocked(api.deleteDataTable)]
  for (const request of unanswered) {
    const work = request.getMockImplementation()
    request.mockImplementation(async (...args: [string, api.CellUpdate[]]) => {
      await work?.(...args)
      throw new Error('Network Error')
    })
  }
  expect(await store.importRows([['x']])).toBe(true)
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
  expect(await store.clearDataTable()).toBe(true)
  expect([stored.data, errorToast.mock.calls]).toEqual([[], []])
})

test('of two values for one cell, the last is the one that must be stored', async () => {
  vi.mocked(api.updateDataTableCells).mockImplementation(async (_id, updates) => {
    updateSheetCells(stored, updates)
    throw new Error('Network Error')
  })
  const values = ['x', 'y'].map((value) => ({ row: 0, col: 0, value }))
  expect(await store.updateDataTableCell(values)).toBe(true)
})

const refusal = () => new RequestError('Busy', '5001', true)

/**
 * Simulates an engine that rejects all requests to read the data table, until the returned function is
 * called.
 */
function refuseReads(): () => void {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const read = vi.mocked(api.openDataTable).getMockImplementation()
  vi.mocked(api.openDataTable).mockRejectedValue(refusal())
  return () => void (read && vi.mocked(api.openDataTable).mockImplementation(read))
}

const changes: [string, () => Promise<boolean>][] = [
  ['a cell', () => store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])],
  ['an import', () => store.importRows([['x']])],
  ['a clearing', () => store.clearDataTable()],
]

test.each(changes)('%s never goes over rows that the engine has never let be read', async (_name, act) => {
  const relent = refuseReads()
  store.open('other')
  await vi.advanceTimersByTimeAsync(10_000)
  expect([store.reading, store.dataTable]).toEqual(['done', null])
  relent()
  expect(await act()).toBe(false)
  expect([stored.data, store.dataTable?.data]).toEqual([ROWS, ROWS])
})

test('a table that was read once never looks empty for a refusal, nor is an import mixed with its rows', async () => {
  const relent = refuseReads()
  store.stopFollowingRun()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(store.reading).toBe('failed')
  const isImported = store.importRows([['x']])
  await vi.advanceTimersByTimeAsync(20_000)
  expect([await isImported, stored.data]).toEqual([false, ROWS])
  store.open('robot')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(store.reading).toBe('failed')
  relent()
  store.retry()
  await vi.waitFor(() => expect([store.reading, store.dataTable?.data]).toEqual(['done', ROWS]))
})

test.each([
  ['a clearing', () => store.clearDataTable()],
  ['an emptied cell', () => store.updateDataTableCell([{ row: 0, col: 0, value: null }])],
])('%s that is refused, as every read is, never passes for done', async (_name, act) => {
  refuseReads()
  vi.mocked(api.deleteDataTable).mockRejectedValue(refusal())
  vi.mocked(api.updateDataTableCells).mockRejectedValue(refusal())
  const isDone = act()
  await vi.advanceTimersByTimeAsync(20_000)
  expect([await isDone, errorToast.mock.calls.length, store.reading]).toEqual([false, 1, 'failed'])
})

test('the first cell of an empty table that could not be read at first is held, too', async () => {
  stored = sheetOf([])
  const relent = refuseReads()
  store.open('other')
  await vi.advanceTimersByTimeAsync(10_000)
  relent()
  await store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
})

test('a write that the engine never answers holds up no other robot', async () => {
  vi.mocked(api.updateDataTableCells).mockReturnValueOnce(new Promise(() => {}))
  void store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }])
  store.open('other')
  await expect.poll(() => store.reading).toBe('done')
})

test('the table is followed also where its run was left and is come back to', async () => {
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
])('an import that is %s than the table is all that is stored', async (_name, rows) => {
  await store.importRows(rows)
  expect([stored, store.dataTable]).toEqual([sheetOf(rows), sheetOf(rows)])
})

test.each([
  ['an import that is smaller empties its own sheet only', 'A', () => store.importRows([['x']]), 0],
  [
    '"Clear All Data" takes the file away, also where no sheet is the active one',
    '',
    () => store.clearDataTable(),
    1,
  ],
])('beside other sheets, %s', async (_name, active_sheet, act, deletions) => {
  vi.mocked(api.openDataTable).mockImplementation(async () => ({
    sheets: [structuredClone(stored), { ...sheetOf([[1]]), name: 'Prices' }],
    active_sheet,
  }))
  store.open('robot')
  await expect.poll(() => store.reading).toBe('done')
  expect(await act()).toBe(true)
  expect(api.deleteDataTable).toHaveBeenCalledTimes(deletions)
  expect(stored.data.flat().filter((value) => value !== null)).toEqual(deletions ? [] : ['x'])
})

/**
 * Simulates an engine that deletes the old table during an import, but then rejects the given number of
 * attempts to write the new table.
 */
function refuseNewTable(refusals: number): void {
  vi.mocked(api.deleteDataTable).mockImplementationOnce(async () => {
    stored = sheetOf([])
    for (let count = 0; count < refusals; count++) {
      vi.mocked(api.updateDataTableCells).mockRejectedValueOnce(new Error('refused'))
    }
  })
}

test('a smaller import that is refused has deleted nothing', async () => {
  vi.mocked(api.updateDataTableCells).mockRejectedValueOnce(new Error('refused'))
  expect(await store.importRows([['x']])).toBe(false)
  expect(api.deleteDataTable).not.toHaveBeenCalled()
})

test('rows that a new table has not taken are written as soon as the engine takes them', async () => {
  refuseNewTable(2)
  expect(await store.importRows([['x']])).toBe(false)
  expect([stored.data, store.reading]).toEqual([[], 'failed'])
  store.retry()
  await expect.poll(() => store.reading).toBe('done')
  expect([stored.data, store.dataTable?.data]).toEqual([[['x']], [['x']]])
})

test.each([
  ['waits until they are there', 2, [['x']]],
  ['fails while they are not', 4, []],
])('a save of a robot whose table lacks its rows %s', async (_, refusals, expected) => {
  refuseNewTable(refusals)
  await store.importRows([['x']])
  store.storeMissingRows()
  const isSaved = useSavingStore()
    .saveProject()
    .then(
      () => true,
      () => false,
    )
  expect([await isSaved, stored.data]).toEqual([expected.length > 0, expected])
})

test('a save waits for the writes under way, and fails with them', async () => {
  const write = createDeferred<undefined>()
  vi.mocked(api.updateDataTableCells).mockReturnValueOnce(write.promise)
  const outcomes = Promise.allSettled([
    store.updateDataTableCell([{ row: 0, col: 0, value: 'x' }]),
    useSavingStore().saveProject(),
  ])
  write.reject(new Error('refused'))
  expect((await outcomes).map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
})

test("a robot's many writes are read in few requests", async () => {
  store.followRun()
  const report = vi.mocked(api.subscribeDataTable).mock.lastCall?.[1]
  stored = sheetOf([['written']])
  for (let count = 0; count < 100; count++) report?.({ event: 'file_changed', data: {} })
  await expect.poll(() => store.dataTable?.data).toEqual([['written']])
  expect(api.openDataTable).toHaveBeenCalledTimes(2)
})

test('the table of a robot that was closed meanwhile is not shown', async () => {
  const late = createDeferred<api.DataTable>()
  vi.mocked(api.openDataTable).mockReturnValueOnce(late.promise)
  store.open('other')
  store.close()
  late.resolve({ sheets: [stored], active_sheet: 'A' })
  await vi.waitFor(() => expect(api.closeDataTable).toHaveBeenCalledWith('other'))
  expect(store.dataTable).toBeNull()
})
