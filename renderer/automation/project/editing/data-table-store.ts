import {
  closeDataTable,
  deleteDataTable,
  openDataTable,
  subscribeDataTable,
  updateDataTableCells,
  type CellUpdate,
  type Sheet,
} from '@/api/engine/data-table'
import { createTurns } from '@/foundation/helpers/turns'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { noop } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { changedCells, widthOf, writeCells, type Rows } from './data-table-cells'

async function readSheet(robotId: string): Promise<Sheet | null> {
  const { sheets, active_sheet } = await openDataTable(robotId)
  return sheets.find(({ name }) => name === active_sheet) ?? null
}

const write = (robotId: string, sheet: Sheet | null, updates: CellUpdate[]) =>
  updateDataTableCells(
    robotId,
    updates.map((update) => ({ sheet: sheet?.name, ...update })),
  )

/** The sheet of the open robot's data table, as the engine has stored it. */
export const useDataTableStore = defineStore('dataTable', () => {
  /** The user's own edits are written into it in place: whoever has sent them shows them already. */
  const dataTable = shallowRef<Sheet | null>(null)
  /** Counts the times when what is shown may differ from it in any cell. */
  const redraws = ref(0)

  const inTurn = createTurns()
  let robotId = ''
  let stream: AbortController | undefined
  let waitingRead: { id: string; done: Promise<void> } | undefined

  async function read(id: string): Promise<void> {
    const sheet = await readSheet(id)
    if (id === robotId) dataTable.value = sheet
  }

  /** A robot reports every cell that it writes: one read that waits for its turn serves them all. */
  function fetchDataTable(): Promise<void> {
    const id = robotId
    if (waitingRead?.id === id) return waitingRead.done
    const done = inTurn(() => {
      if (waitingRead?.done === done) waitingRead = undefined
      return read(id).catch(noop)
    })
    waitingRead = { id, done }
    return done
  }

  /** Answers whether the engine has taken the change; if not, what it holds is shown again. */
  function change(action: (id: string, sheet: Sheet | null) => Promise<unknown>): Promise<boolean> {
    const id = robotId
    return inTurn(async () => {
      try {
        await action(id, id === robotId ? dataTable.value : await readSheet(id))
        return true
      } catch {
        void message.error(t('sheet.writeFailed'))
        await read(id).catch(noop)
        redraws.value++
        return false
      }
    })
  }

  const updateDataTableCell = (updates: CellUpdate[]) =>
    change(async (id, sheet) => {
      await write(id, sheet, updates)
      if (sheet) writeCells(sheet, updates)
      else await read(id).catch(noop)
    })

  const clearDataTable = () =>
    change(async (id) => {
      await deleteDataTable(id)
      if (id === robotId) dataTable.value = null
      await read(id).catch(noop)
      redraws.value++
    })

  /** Written over the old cells first, so that an import that the engine refuses costs nothing. */
  const importRows = (rows: Rows) =>
    change(async (id) => {
      const old = await readSheet(id)
      await write(id, old, changedCells(old?.data ?? [], rows))
      // Emptied cells would still count as rows and columns for a robot.
      if (old && (old.max_row > rows.length || old.max_column > widthOf(rows))) {
        await deleteDataTable(id)
        await write(id, await readSheet(id), changedCells([], rows))
      }
      await read(id)
      redraws.value++
    })

  /** Keeps up with what a running robot writes. */
  function follow(): void {
    stream?.abort()
    stream = subscribeDataTable(robotId, ({ event }) => {
      if (event === 'file_changed') void fetchDataTable()
      if (event === 'file_deleted') void inTurn(async () => (dataTable.value = null))
    })
  }

  function release(): void {
    const id = robotId
    stream?.abort()
    if (id) inTurn(() => closeDataTable(id)).catch(noop)
  }

  /** Reads once more: a short run has written before the stream was open, a busy one after its last report. */
  function stopFollowing(): void {
    if (robotId) void fetchDataTable()
    release()
  }

  function close(): void {
    release()
    robotId = ''
    dataTable.value = null
  }

  function open(id: string): void {
    close()
    robotId = id
    void fetchDataTable()
  }

  return {
    dataTable,
    redraws,
    open,
    close,
    follow,
    stopFollowing,
    updateDataTableCell,
    clearDataTable,
    importRows,
  }
})
