import type { CellUpdate } from '@/api/engine/data-table'
import { t } from '@/foundation/i18n/i18n'
import { loadWorkOwner, takeKeptWork } from '@/foundation/page/kept-work'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { difference } from 'es-toolkit'
import { useRobotWorkStore } from '../document/robot-work-store'

/**
 * Writes cells of the data table. If the session expires before the engine has stored them, the cells are
 * kept. They are written again when the same user opens the robot again.
 */
export function createCellWriter(write: (updates: CellUpdate[], areShown: boolean) => Promise<boolean>) {
  const { getWorkId } = useRobotWorkStore()
  let unsavedCells: CellUpdate[] = []
  let hasSession = true

  registerUnsavedWork({
    // Cells don't count as unsaved work here, because saving the robot already waits for them.
    isDirty: () => false,
    saveOrAsk: () => true,
    finishWithoutSession: () => void (hasSession = false),
    getWorkToKeep: () =>
      unsavedCells.length > 0
        ? [{ id: getWorkId('cells'), name: t('dataSheet'), text: JSON.stringify(unsavedCells) }]
        : [],
  })

  /** Writes cells to the data table. Resolves to whether the engine has stored them. */
  async function writeCells(updates: CellUpdate[], areShown = true): Promise<boolean> {
    unsavedCells = [...unsavedCells, ...updates]
    const isStored = await write(updates, areShown)
    if (isStored || hasSession) unsavedCells = difference(unsavedCells, updates)
    return isStored
  }

  async function writeKeptCells(): Promise<void> {
    await loadWorkOwner()
    const text = takeKeptWork(getWorkId('cells'), t('dataSheet'))
    if (text !== undefined) await writeCells(JSON.parse(text), false)
  }

  return { writeCells, writeKeptCells }
}
