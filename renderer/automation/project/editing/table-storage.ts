import {
  deleteDataTable,
  openDataTable,
  updateDataTableCells,
  type CellUpdate,
  type Sheet,
} from '@/api/engine/data-table'
import { patiently, readIfAny } from '@/api/request'
import { changedCells, type Rows } from './data-table-cells'

/** An empty table should not keep its user waiting for long. */
const READ_RETRIES = 2

/** The robots' data tables as the engine stores them. It may make one only when something is written. */
export function createTableStorage() {
  /** The robot that has no table by the last that was heard of it: one more refusal is enough there. */
  let tableless = ''

  async function readSheet(robotId: string): Promise<Sheet | null> {
    const table = await readIfAny(() => openDataTable(robotId), robotId === tableless ? 0 : READ_RETRIES)
    tableless = table ? '' : robotId
    return table?.sheets.find(({ name }) => name === table.active_sheet) ?? null
  }

  /** What fails may have been done all the same: then only the table itself tells. */
  async function untilDone(request: Promise<unknown>, robotId: string, isDone: (rows: Rows) => boolean) {
    try {
      await request
    } catch (error) {
      const sheet = await patiently(() => readSheet(robotId))
      if (!isDone(sheet?.data ?? [])) throw error
    }
  }

  return {
    readSheet,

    /** Answers the sheet for a change, which fails where rows turn up that the user has not seen. */
    async sheetToChange(robotId: string, shown: Sheet | null): Promise<Sheet | null> {
      if (robotId !== tableless) return shown
      const sheet = await readSheet(robotId)
      if (sheet?.data.length) throw new Error('The engine has a table after all')
      return sheet
    },

    async write(robotId: string, sheet: Sheet | null, updates: CellUpdate[]): Promise<void> {
      const cells = updates.map((update) => ({ sheet: sheet?.name, ...update }))
      await untilDone(updateDataTableCells(robotId, cells), robotId, (rows) =>
        updates.every(({ row, col, value }) => (rows[row]?.[col] ?? null) === value),
      )
      tableless = ''
    },

    async remove(robotId: string): Promise<void> {
      await untilDone(deleteDataTable(robotId), robotId, (rows) => changedCells([], rows).length === 0)
      tableless = robotId
    },
  }
}
