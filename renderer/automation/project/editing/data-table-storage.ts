import {
  deleteDataTable,
  openDataTable,
  updateDataTableCells,
  type CellUpdate,
  type Sheet,
} from '@/api/engine/data-table'
import { retryUntilAvailable, readIfExists, getRejectionCode } from '@/api/request'
import { ReportedError } from '@/foundation/page/failures'
import { uniqBy } from 'es-toolkit'
import { findChangedCells, type Rows } from './data-table-cells'

/**
 * How often a request to read a data table is repeated if the engine rejects it. The engine also rejects the
 * request if the robot has no data table yet, and more attempts would then take too long.
 */
const READ_RETRIES = 2

/**
 * Reads and writes the data tables of robots, which are stored by the engine. A robot may have no data table
 * until the first cell is written.
 */
export function createDataTableStorage() {
  /**
   * The number of sheets that were found in the data table of each robot, by the id of the robot. If the
   * engine refuses to read a data table in which sheets were found before, this is an error. If no sheets
   * were found before, the robot has no data table yet.
   */
  const sheetCounts = new Map<string, number>()
  const sheetCountOf = (robotId: string) => sheetCounts.get(robotId) ?? 0

  async function readSheet(robotId: string, mayRetry = sheetCountOf(robotId) > 0): Promise<Sheet | null> {
    const table = await readIfExists(() => openDataTable(robotId), mayRetry ? READ_RETRIES : 0)
    if (!table && sheetCountOf(robotId) > 0) throw new ReportedError('The data table can not be read now')
    sheetCounts.set(robotId, table?.sheets.length ?? 0)
    return table?.sheets.find(({ name }) => name === table.active_sheet) ?? null
  }

  /**
   * Waits for a request that changes the data table. If the engine doesn't respond, reads the table and calls
   * `isDone` to find out whether the table was changed nevertheless.
   */
  async function ensureDone(request: Promise<unknown>, robotId: string, isDone: (rows: Rows) => boolean) {
    try {
      await request
    } catch (error) {
      if (getRejectionCode(error)) throw error
      const sheet = await retryUntilAvailable(() => readSheet(robotId))
      if (!isDone(sheet?.data ?? [])) throw error
    }
  }

  return {
    readSheet,
    hasOtherSheets: (robotId: string) => sheetCountOf(robotId) > 1,

    /**
     * Must be called before a change of the data table. Rejects if the table contains rows that could not be
     * read before: the user hasn't seen these rows, and the change would overwrite them.
     */
    async rejectIfRowsUnseen(robotId: string): Promise<void> {
      if (sheetCountOf(robotId) > 0) return
      const sheet = await readSheet(robotId)
      if (sheet?.data.length) throw new ReportedError('The engine has a table after all')
    },

    async write(robotId: string, sheet: Sheet | null, updates: CellUpdate[]): Promise<void> {
      const cells = updates.map((update) => ({ sheet: sheet?.name, ...update }))
      await ensureDone(updateDataTableCells(robotId, cells), robotId, (rows) =>
        // If the same cell was changed several times, only compare its last value.
        uniqBy(updates.toReversed(), ({ row, col }) => `${row},${col}`).every(
          ({ row, col, value }) => (rows[row]?.[col] ?? null) === value,
        ),
      )
      sheetCounts.set(robotId, sheetCountOf(robotId) || 1)
    },

    async remove(robotId: string): Promise<void> {
      if (sheetCountOf(robotId) === 0) return
      await ensureDone(deleteDataTable(robotId), robotId, (rows) => findChangedCells([], rows).length === 0)
      sheetCounts.delete(robotId)
    },

    /**
     * Called when a running robot has deleted its data table. Otherwise, the missing table would count as an
     * error.
     */
    forgetTable: (robotId: string) => void sheetCounts.delete(robotId),
  }
}
