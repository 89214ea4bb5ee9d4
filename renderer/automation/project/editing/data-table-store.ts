import { closeDataTable, subscribeDataTable, type Sheet } from '@/api/engine/data-table'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { message } from '@/ui'
import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useSavingStore } from '../document/saving-store'
import { findChangedCells, countColumns, updateSheetCells, type Rows } from './data-table-cells'
import { createDataTableStorage } from './data-table-storage'
import { createCellWriter } from './cell-writer'

/**
 * The data table of the open robot: a spreadsheet that the engine stores, and that a running robot can read
 * and write.
 */
export const useDataTableStore = defineStore('dataTable', () => {
  /**
   * The sheet that the editor displays. When the user edits a cell, this object is modified instead of
   * replaced, because the editor already displays the new value.
   */
  const dataTable = shallowRef<Sheet | null>(null)
  /**
   * Whether the data table was read. If reading has failed, the editor doesn't display the table: it would
   * seem to be empty, and the user could overwrite the stored rows.
   */
  const reading = ref<'under way' | 'done' | 'failed'>('under way')
  /**
   * Increased whenever the user replaces the whole table, for instance by an import, so that the editor
   * displays the new table.
   */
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
   * Imported rows that the engine hasn't stored yet, by the id of the robot. They are kept here while an
   * import deletes the old table and creates the new one.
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
      // If the table can't be read during a run, keep displaying the previous table, because the user may be
      // typing in it. The table is read again after the run.
      const isFollowing = stream?.signal.aborted === false && reading.value === 'done' && dataTable.value
      if (id === robotId && !isFollowing) reading.value = 'failed'
    }
  }

  /**
   * Reads the data table. This is called for every cell that a running robot writes. So if the same request
   * is already waiting in the queue, don't add another one.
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
   * Changes the data table by calling `action`. Resolves to whether the engine has accepted the change. If
   * not, reads the stored table again.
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
    // The robot is saved before each run. Let this save wait for the change, because the run may use the data
    // table.
    return useSavingStore()
      .delayNextSave(done, name)
      .then(
        () => true,
        () => false,
      )
  }

  const cellWriter = createCellWriter((updates, areAlreadyShown) =>
    changeTable(async (id, sheet) => {
      if (areAlreadyShown) await rejectIfRowsUnseen(id)
      await write(id, sheet, updates)
      if (sheet && areAlreadyShown) updateSheetCells(sheet, updates)
      else await read(id)
    }, ''),
  )

  /**
   * Deletes the data table. The editor displays an empty table immediately, because everything that the user
   * types from now on belongs to the new table.
   */
  function clearDataTable(): Promise<boolean> {
    dataTable.value = null
    replacements.value++
    return changeTable(async (id) => {
      await rejectIfRowsUnseen(id)
      await remove(id)
      // While the table was being deleted, another request may have loaded the old rows. So empty the
      // displayed table again.
      if (id === robotId) dataTable.value = null
    })
  }

  const importRows = (rows: Rows) =>
    changeTable(async (id) => {
      await rejectIfRowsUnseen(id)
      const oldSheet = await readSheet(id)
      // Overwrite the old rows instead of deleting them first. Otherwise, they would be lost if the engine
      // rejects the new rows.
      await write(id, oldSheet, findChangedCells(oldSheet?.data ?? [], rows))
      // If the new table is smaller, some old cells are now empty. A running robot would still count them as
      // rows and columns. They disappear only if the whole table is deleted.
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
   * Called before each save. If an import has deleted the old table but could not write the new one, writes
   * the imported rows now. Otherwise, the next run would find an empty table.
   */
  function storeMissingRows(): void {
    if (!missingRows.has(robotId)) return
    void changeTable(async (id) => {
      await writeMissingRows(id)
      await read(id)
    })
  }

  /**
   * Reads the data table again whenever the running robot changes it, so that the user sees the new values.
   */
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
    if (id) queueOf(id)(() => closeDataTable(id)).catch(rethrowUnlessReported)
  }

  /**
   * Called when a run has ended. Reads the data table again, because the engine may not have reported the
   * first and the last changes of the run.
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
