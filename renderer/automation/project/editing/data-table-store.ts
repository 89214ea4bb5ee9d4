import { closeDataTable, subscribeDataTable, type Sheet } from '@/api/engine/data-table'
import { createTurns } from '@/foundation/helpers/turns'
import { t } from '@/foundation/i18n/i18n'
import { ignoreTold } from '@/foundation/page/failures'
import { message } from '@/ui'
import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useSavingStore } from '../document/saving-store'
import { changedCells, widthOf, writeCells, type Rows } from './data-table-cells'
import { createTableStorage } from './table-storage'
import { createCellWriter } from './unsent-cells'

/** The sheet of the open robot's data table, as the engine has stored it. */
export const useDataTableStore = defineStore('dataTable', () => {
  /** The user's own edits are written into it in place: whoever has sent them shows them already. */
  const dataTable = shallowRef<Sheet | null>(null)
  /** A table that could not be read must not look empty, nor be written over. */
  const reading = ref<'under way' | 'done' | 'failed'>('under way')
  /** Counts how often the user has put another table in its place. */
  const replacements = ref(0)

  const { readSheet, hasOtherSheets, expectNoneUnseen, write, remove, forget } = createTableStorage()
  /** A write that the engine never answers holds up its own robot's table only. */
  const turnsOf = memoize((_robotId: string) => createTurns())
  let robotId = ''
  let stream: AbortController | undefined
  let waitingRead: { id: string; done: Promise<void> } | undefined
  /** The rows of an import while its robot's table is made anew for them. */
  const missing = new Map<string, Rows>()

  async function putBackMissing(id: string): Promise<void> {
    const rows = missing.get(id)
    if (!rows) return
    const sheet = await readSheet(id)
    if (changedCells([], sheet?.data ?? []).length === 0) await write(id, sheet, changedCells([], rows))
    missing.delete(id)
  }

  async function read(id: string, isReplaced = false): Promise<void> {
    try {
      await putBackMissing(id)
      const sheet = await readSheet(id, true)
      if (id !== robotId) return
      dataTable.value = sheet
      if (isReplaced) replacements.value++
      reading.value = 'done'
    } catch {
      // Beside a run the table that shows is merely older: it stays for who types there, and the end reads again.
      const isFollowing = stream?.signal.aborted === false && reading.value === 'done' && dataTable.value
      if (id === robotId && !isFollowing) reading.value = 'failed'
    }
  }

  /** A robot reports every cell that it writes: one read that waits for its turn serves them all. */
  function fetchDataTable(): Promise<void> {
    const id = robotId
    if (waitingRead?.id === id) return waitingRead.done
    const done = turnsOf(id)(() => {
      if (waitingRead?.done === done) waitingRead = undefined
      return read(id)
    })
    waitingRead = { id, done }
    return done
  }

  function retry(): void {
    reading.value = 'under way'
    void fetchDataTable()
  }

  /** Answers whether the engine has taken the change; if not, what it holds is read again. */
  async function change(
    action: (id: string, sheet: Sheet | null) => Promise<unknown>,
    name = t('dataSheet'),
  ): Promise<boolean> {
    const id = robotId
    const done = turnsOf(id)(async () => {
      try {
        await action(id, id === robotId ? dataTable.value : await readSheet(id))
      } catch (error) {
        void message.error(t('sheet.writeFailed'))
        await read(id)
        throw error
      }
    })
    // A run reads the table, and starts with a save.
    return useSavingStore()
      .beforeNextSave(done, name)
      .then(
        () => true,
        () => false,
      )
  }

  const cellWriter = createCellWriter((updates, areShown) =>
    change(async (id, sheet) => {
      if (areShown) await expectNoneUnseen(id)
      await write(id, sheet, updates)
      if (sheet && areShown) writeCells(sheet, updates)
      else await read(id)
    }, ''),
  )

  /** Empties what is shown at once: what is typed from now on is meant for the new table. */
  function clearDataTable(): Promise<boolean> {
    dataTable.value = null
    replacements.value++
    return change(async (id) => {
      await expectNoneUnseen(id)
      await remove(id)
      // A read before it may have brought the old rows back.
      if (id === robotId) dataTable.value = null
    })
  }

  const importRows = (rows: Rows) =>
    change(async (id) => {
      await expectNoneUnseen(id)
      const old = await readSheet(id)
      // Over the old rows, which stay as they are when the engine refuses.
      await write(id, old, changedCells(old?.data ?? [], rows))
      // Emptied cells would still count as rows and columns for a robot. Only the whole file can be deleted.
      const leavesEmptied = old && (old.max_row > rows.length || old.max_column > widthOf(rows))
      missing.delete(id)
      if (leavesEmptied && !hasOtherSheets(id)) {
        missing.set(id, rows)
        await remove(id)
        await putBackMissing(id)
      }
      await read(id, true)
    })

  /** Before a save, since a run that found the table empty would fill it, and the rows were lost for good. */
  function restore(): void {
    if (!missing.has(robotId)) return
    void change(async (id) => {
      await putBackMissing(id)
      await read(id)
    })
  }

  /** Keeps up with what a running robot writes. */
  function follow(): void {
    const id = robotId
    stream?.abort()
    stream = subscribeDataTable(id, ({ event }) => {
      if (event === 'file_changed') void fetchDataTable()
      if (event !== 'file_deleted') return
      void turnsOf(id)(async () => {
        forget(id)
        if (id === robotId) dataTable.value = null
      })
    })
  }

  function release(): void {
    const id = robotId
    stream?.abort()
    if (id) turnsOf(id)(() => closeDataTable(id)).catch(ignoreTold)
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
    reading.value = 'under way'
  }

  function open(id: string): void {
    close()
    robotId = id
    void fetchDataTable()
    void cellWriter.putBack()
  }

  return {
    dataTable,
    reading,
    replacements,
    retry,
    open,
    close,
    follow,
    stopFollowing,
    updateDataTableCell: cellWriter.writeCells,
    clearDataTable,
    importRows,
    restore,
  }
})
