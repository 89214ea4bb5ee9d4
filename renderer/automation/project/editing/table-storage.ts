import {
  deleteDataTable,
  openDataTable,
  updateDataTableCells,
  type CellUpdate,
  type Sheet,
} from '@/api/engine/data-table'
import { patiently, readIfAny, refusalOf } from '@/api/request'
import { ToldError } from '@/foundation/page/failures'
import { uniqBy } from 'es-toolkit'
import { changedCells, type Rows } from './data-table-cells'

/** An empty table should not keep its user waiting for long. */
const READ_RETRIES = 2

/** The robots' data tables as the engine stores them. It may make one only when something is written. */
export function createTableStorage() {
  /** Of each robot's table. Where none was ever found, a refusal that lasts means that there is none. */
  const sheetCounts = new Map<string, number>()
  const countOf = (robotId: string) => sheetCounts.get(robotId) ?? 0

  async function readSheet(robotId: string, isPatient = countOf(robotId) > 0): Promise<Sheet | null> {
    const table = await readIfAny(() => openDataTable(robotId), isPatient ? READ_RETRIES : 0)
    if (!table && countOf(robotId) > 0) throw new ToldError('The data table can not be read now')
    sheetCounts.set(robotId, table?.sheets.length ?? 0)
    return table?.sheets.find(({ name }) => name === table.active_sheet) ?? null
  }

  /** What goes unanswered may have been done all the same: then only the table itself tells. */
  async function untilDone(request: Promise<unknown>, robotId: string, isDone: (rows: Rows) => boolean) {
    try {
      await request
    } catch (error) {
      if (refusalOf(error)) throw error
      const sheet = await patiently(() => readSheet(robotId))
      if (!isDone(sheet?.data ?? [])) throw error
    }
  }

  return {
    readSheet,
    hasOtherSheets: (robotId: string) => countOf(robotId) > 1,

    /** Fails where rows turn up that the user has not seen. */
    async expectNoneUnseen(robotId: string): Promise<void> {
      if (countOf(robotId) > 0) return
      const sheet = await readSheet(robotId)
      if (sheet?.data.length) throw new ToldError('The engine has a table after all')
    },

    async write(robotId: string, sheet: Sheet | null, updates: CellUpdate[]): Promise<void> {
      const cells = updates.map((update) => ({ sheet: sheet?.name, ...update }))
      await untilDone(updateDataTableCells(robotId, cells), robotId, (rows) =>
        // The last value that a cell was given counts.
        uniqBy(updates.toReversed(), ({ row, col }) => `${row},${col}`).every(
          ({ row, col, value }) => (rows[row]?.[col] ?? null) === value,
        ),
      )
      sheetCounts.set(robotId, countOf(robotId) || 1)
    },

    async remove(robotId: string): Promise<void> {
      if (countOf(robotId) === 0) return
      await untilDone(deleteDataTable(robotId), robotId, (rows) => changedCells([], rows).length === 0)
      sheetCounts.delete(robotId)
    },

    /** A robot has removed its table. */
    forget: (robotId: string) => void sheetCounts.delete(robotId),
  }
}
