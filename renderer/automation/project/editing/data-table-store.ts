import { closeDataTable, subscribeDataTable, type Sheet } from '@/api/engine/data-table'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t } from '@/foundation/i18n/i18n'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { message } from '@/ui'
import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useSavingStore } from '../document/saving-store'
import { findChangedCells, countColumns, updateSheetCells, type Rows } from './data-table-cells'
import { createDataTableStorage } from './data-table-storage'
import { createCellWriter } from './cell-writer'

/** The active sheet of the open robot's data table, as it is stored by the engine. */
export const useDataTableStore = defineStore('dataTable', () => {
  /**
   * The data table that the spreadsheet displays. The user's own edits are written into the same object
   * instead of a new one, because the spreadsheet already displays them.
   */
  const dataTable = shallowRef<Sheet | null>(null)
  /**
   * Whether the data table was read. If reading has failed, the spreadsheet isn't displayed: it would seem to
   * be empty, and the user could overwrite the stored table.
   */
  const reading = ref<'under way' | 'done' | 'failed'>('under way')
  /** Counts how often the user has replaced the whole table, for instance by an import. */
  const replacements = ref(0)

  const { readSheet, hasOtherSheets, rejectIfRowsUnseen, write, remove, forgetTable } =
    createDataTableStorage()
  /**
   * Each robot has its own queue of requests. If the engine doesn't respond to a request, only the data table
   * of this robot is blocked.
   */
  const queueOf = memoize((_robotId: string) => createRequestQueue())
  let robotId = ''
  let stream: AbortController | undefined
  let queuedRead: { id: string; done: Promise<void> } | undefined
  /**
   * Imported rows that are not stored yet, by robot id. They are kept here while the old table is deleted and
   * a new one is created.
   */
  const missingRows = new Map<string, Rows>()

  async function writeMissingRows(id: string): Promise<void> {
    const rows = missingRows.get(id)
    if (!rows) return
    const sheet = await readSheet(id)
    if (findChangedCells([], sheet?.data ?? []).length === 0) {
      await write(id, sheet, findChangedCells([], rows))
    }
    missingRows.delete(id)
  }

  async function read(id: string, isReplaced = false): Promise<void> {
    try {
      await writeMissingRows(id)
      const sheet = await readSheet(id, true)
      if (id !== robotId) return
      dataTable.value = sheet
      if (isReplaced) replacements.value++
      reading.value = 'done'
    } catch {
      // During a run, keep displaying the previous table, because the user may be typing in it. The table is
      // read again when the run has ended.
      const isFollowing = stream?.signal.aborted === false && reading.value === 'done' && dataTable.value
      if (id === robotId && !isFollowing) reading.value = 'failed'
    }
  }

  /**
   * Reads the data table. A running robot reports every cell that it writes. So if a request is already
   * waiting in the queue, no other request is added.
   */
  function fetchDataTable(): Promise<void> {
    const id = robotId
    if (queuedRead?.id === id) return queuedRead.done
    const done = queueOf(id)(() => {
      if (queuedRead?.done === done) queuedRead = undefined
      return read(id)
    })
    queuedRead = { id, done }
    return done
  }

  function retry(): void {
    reading.value = 'under way'
    void fetchDataTable()
  }

  /**
   * Changes the data table. Resolves to whether the engine has accepted the change. If not, the stored table
   * is read again.
   */
  async function changeTable(
    action: (id: string, sheet: Sheet | null) => Promise<unknown>,
    name = t('dataSheet'),
  ): Promise<boolean> {
    const id = robotId
    const done = queueOf(id)(async () => {
      try {
        await action(id, id === robotId ? dataTable.value : await readSheet(id))
      } catch (error) {
        void message.error(t('sheet.writeFailed'))
        await read(id)
        throw error
      }
    })
    // A run uses the data table, and every run starts with a save. So the save has to wait for this change.
    return useSavingStore()
      .delayNextSave(done, name)
      .then(
        () => true,
        () => false,
      )
  }

  const cellWriter = createCellWriter((updates, areShown) =>
    changeTable(async (id, sheet) => {
      if (areShown) await rejectIfRowsUnseen(id)
      await write(id, sheet, updates)
      if (sheet && areShown) updateSheetCells(sheet, updates)
      else await read(id)
    }, ''),
  )

  /**
   * Deletes the data table. The displayed table is emptied immediately, because everything that the user
   * types from now on belongs to the new table.
   */
  function clearDataTable(): Promise<boolean> {
    dataTable.value = null
    replacements.value++
    return changeTable(async (id) => {
      await rejectIfRowsUnseen(id)
      await remove(id)
      // An earlier request may have read the old rows again in the meantime.
      if (id === robotId) dataTable.value = null
    })
  }

  const importRows = (rows: Rows) =>
    changeTable(async (id) => {
      await rejectIfRowsUnseen(id)
      const oldSheet = await readSheet(id)
      // Overwrite the old rows instead of deleting them first. If the engine rejects the request, the old
      // rows are not lost.
      await write(id, oldSheet, findChangedCells(oldSheet?.data ?? [], rows))
      // Emptied cells would still count as rows and columns when a robot reads the table. They disappear only
      // if the whole file is deleted.
      const hasEmptiedCells =
        oldSheet && (oldSheet.max_row > rows.length || oldSheet.max_column > countColumns(rows))
      missingRows.delete(id)
      if (hasEmptiedCells && !hasOtherSheets(id)) {
        missingRows.set(id, rows)
        await remove(id)
        await writeMissingRows(id)
      }
      await read(id, true)
    })

  /**
   * Called before each save. Stores imported rows that are still missing in the new table. Otherwise the next
   * run would find an empty table and could write to it, and the imported rows would be lost.
   */
  function storeMissingRows(): void {
    if (!missingRows.has(robotId)) return
    void changeTable(async (id) => {
      await writeMissingRows(id)
      await read(id)
    })
  }

  /** Updates the displayed table whenever a running robot changes the data table. */
  function followRun(): void {
    const id = robotId
    stream?.abort()
    stream = subscribeDataTable(id, ({ event }) => {
      if (event === 'file_changed') void fetchDataTable()
      if (event !== 'file_deleted') return
      void queueOf(id)(async () => {
        forgetTable(id)
        if (id === robotId) dataTable.value = null
      })
    })
  }

  function disconnect(): void {
    const id = robotId
    stream?.abort()
    if (id) queueOf(id)(() => closeDataTable(id)).catch(ignoreReportedFailure)
  }

  /**
   * Called when a run has ended. Reads the table again, because some changes may not have been reported: the
   * first ones of a short run, or the last ones of a busy run.
   */
  function stopFollowingRun(): void {
    if (robotId) void fetchDataTable()
    disconnect()
  }

  function close(): void {
    disconnect()
    robotId = ''
    dataTable.value = null
    reading.value = 'under way'
  }

  function open(id: string): void {
    close()
    robotId = id
    void fetchDataTable()
    void cellWriter.writeKeptCells()
  }

  return {
    dataTable,
    reading,
    replacements,
    retry,
    open,
    close,
    followRun,
    stopFollowingRun,
    updateDataTableCell: cellWriter.writeCells,
    clearDataTable,
    importRows,
    storeMissingRows,
  }
})
