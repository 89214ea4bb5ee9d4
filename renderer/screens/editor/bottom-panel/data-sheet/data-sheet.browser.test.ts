/*
 * Browser tests that run the real spreadsheet and the real data table store against a mocked
 * engine. `stored` plays the engine's table: the user's edits and the robot's writes both end up
 * there, and the store gets copies of it. `writeAsRobot` changes it and sends the change event,
 * after which the store reads the table again and the spreadsheet updates the cells that differ.
 * The tests type into a cell while such updates or failed saves arrive, and compare `stored` with
 * what the sheet displays.
 */
import * as api from '@/api/engine/data-table'
import { countColumns, updateSheetCells } from '@/automation/project/editing/data-table-cells'
import { useDataTableStore } from '@/automation/project/editing/data-table-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { message } from '@/ui'
import { getSheetRows } from '@/ui/spreadsheet/sheet-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { provideDataSheet } from './data-sheet'
import DataSheetTab from './DataSheetTab.vue'

vi.mock('@/api/engine/data-table')
// Loading the spreadsheet may take long: `openSheet` alone waits up to 60 seconds for it.
vi.setConfig({ testTimeout: 120_000 })

const errorToast = vi.spyOn(message, 'error').mockImplementation(vi.fn())
/**
 * Converts zero-based cell indexes to a point inside that cell, relative to the container. Row 1
 * and column 2 give x = 80 + 2 * 160 = 400 and y = 30 + 24 = 54.
 */
const positionOfCell = (row: number, column: number) => ({ x: 80 + column * 160, y: 30 + row * 24 })

let stored: api.Sheet
let store: ReturnType<typeof useDataTableStore>

/** Writes a cell to the stored table as a running robot does, and sends the change event of the engine. */
function writeAsRobot(row: number, col: number, value: api.CellValue): void {
  updateSheetCells(stored, [{ row, col, value }])
  // The last subscription is the one of the current test's store, and its second argument is the
  // listener for events.
  vi.mocked(api.subscribeDataTable).mock.lastCall?.[1]?.({ event: 'file_changed', data: {} })
}

beforeEach(() => {
  vi.clearAllMocks()
  // The last row is shorter than the others on purpose. Writing to its third column later has to
  // fill the gap.
  const data = [['a1', 'b1', 'c1'], ['a2', 'b2', 'c2'], ['a3']]
  stored = { name: 'A', data, max_row: 3, max_column: countColumns(data) }
  // A copy, as a real engine would send. If the store shared the object with `stored`, the robot's
  // writes would appear in it without a read, and no difference would be left to find.
  vi.mocked(api.openDataTable).mockImplementation(async () => ({
    sheets: [structuredClone(stored)],
    active_sheet: 'A',
  }))
  vi.mocked(api.updateDataTableCells).mockImplementation(async (_id, updates) =>
    updateSheetCells(stored, updates),
  )
  vi.mocked(api.deleteDataTable).mockImplementation(async () => void (stored.data = []))
  vi.mocked(api.closeDataTable).mockResolvedValue()
  vi.mocked(api.subscribeDataTable).mockReturnValue(new AbortController())
  // The new Pinia must be active before `useDataTableStore` is called, so that no test inherits
  // the table of the previous one.
  setActivePinia(createPinia())
  store = useDataTableStore()
  store.open('robot')
  store.followRun()
})

async function openSheet() {
  // `store.open` in `beforeEach` isn't awaited, so the table may not have arrived yet.
  await vi.waitUntil(() => store.dataTable)
  await page.viewport(1000, 500)
  let sheet: ReturnType<typeof provideDataSheet> | undefined
  const Host = defineComponent(() => {
    // Provided in the host, above `DataSheetTab`, because a component can inject only what an
    // ancestor provides. Keeping the returned state also lets the test read the workbook.
    sheet = provideDataSheet()
    return () => h(DataSheetTab, { height: 400 })
  })
  const { container } = render(Host)
  await vi.waitUntil(() => container.querySelector('canvas') && !container.querySelector('.ant-spin'), 60_000)
  return {
    container,
    isReady: () => sheet?.isReady.value,
    /** Returns the values that the spreadsheet displays, row by row. */
    shown: () =>
      getSheetRows(sheet?.sheet.value?.getWorkbookData() ?? {})[0]?.rows.map((row) =>
        Array.from(row, (value) => value ?? null),
      ),
  }
}

test('if a robot changes the data table while the user types in a cell, the typed text is kept', async () => {
  const { container, shown, isReady } = await openSheet()
  // `openSheet` doesn't wait for `isReady`, so this change can arrive while the spreadsheet is
  // still starting. It must not get lost.
  writeAsRobot(0, 0, 'first')
  await userEvent.click(container, { position: positionOfCell(1, 2) })
  await userEvent.keyboard('The whole ')
  writeAsRobot(1, 0, 'second')
  await expect.poll(() => [isReady(), store.dataTable?.data[1]?.[0]]).toEqual([true, 'second'])
  await userEvent.keyboard('sentence')
  // The next read fails once. `results` grows with every call, so its length tells when that read
  // has been attempted.
  const reads = vi.mocked(api.openDataTable).mockRejectedValueOnce(new Error('busy')).mock.results
  const count = reads.length
  writeAsRobot(1, 0, 'second')
  await expect.poll(() => reads.length).toBe(count + 1)
  // The robot now writes to the very cell in which the user is typing. The store takes the value,
  // but the open cell editor must keep its text, which wins once Enter saves it.
  writeAsRobot(1, 2, 'over it')
  await expect.poll(() => store.dataTable?.data[1]?.[2]).toBe('over it')
  await userEvent.keyboard(' stays{Enter}')
  await expect
    .poll(() => stored.data)
    .toEqual([['first', 'b1', 'c1'], ['second', 'b2', 'The whole sentence stays'], ['a3']])
  expect(shown()).toEqual(stored.data)
})

test("if an edited cell of the data table can't be saved, only this cell gets its old value back", async () => {
  const { container, shown, isReady } = await openSheet()
  await expect.poll(isReady).toBe(true)
  const write = createDeferred<undefined>()
  // Applies to one call. The first save stays pending until `write` is rejected, and the later
  // save uses the normal implementation again.
  vi.mocked(api.updateDataTableCells).mockReturnValueOnce(write.promise)
  await userEvent.click(container, { position: positionOfCell(1, 2) })
  // Enter saves `refused` in the third column of row 1 and moves to the cell below, where the user
  // is already typing when the save fails.
  await userEvent.keyboard('refused{Enter}half a ')
  write.reject(new Error('refused'))
  await expect.poll(() => errorToast.mock.calls.length).toBe(1)
  await expect.poll(() => shown()?.[1]?.[2]).toBe('c2')
  await userEvent.keyboard('sentence{Enter}')
  // The second column of the short row is filled with `null`, and the text typed before and after
  // the failure arrives in one piece.
  await expect.poll(() => stored.data[2]).toEqual(['a3', null, 'half a sentence'])
  await expect.poll(shown).toEqual([
    ['a1', 'b1', 'c1'],
    ['a2', 'b2', 'c2'],
    ['a3', null, 'half a sentence'],
  ])
})
