import type { CellUpdate } from '@/api/engine/data-table'
import { t } from '@/foundation/i18n/i18n'
import { determineUnsavedWorkOwner, takeStoredUnsavedWork } from '@/foundation/page/stored-unsaved-work'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { difference } from 'es-toolkit'
import { useRobotWorkStore } from '../document/robot-work-store'

/**
 * Writes cells of the robot's data table. If the session expires before the engine has stored the cells, they
 * are kept in the session storage, and written when the same user opens the robot again.
 */
export function createCellWriter(
  updateTable: (updates: CellUpdate[], areAlreadyShown: boolean) => Promise<boolean>,
) {
  const { getWorkId } = useRobotWorkStore()
  let unsavedCells: CellUpdate[] = []
  let hasSession = true

  registerUnsavedWork({
    // The user isn't asked about unsaved cells, because saving the robot already waits until they are stored.
    isDirty: () => false,
    saveOrAsk: () => true,
    finishWithoutSession: () => void (hasSession = false),
    getWorkToKeep: () =>
      unsavedCells.length > 0
        ? [{ id: getWorkId('cells'), name: t('dataSheet'), text: JSON.stringify(unsavedCells) }]
        : [],
  })

  /**
   * Writes cells to the data table. `areAlreadyShown` is true if the editor already displays the new values.
   * Resolves to whether the engine has stored them.
   */
  async function writeCells(updates: CellUpdate[], areAlreadyShown = true): Promise<boolean> {
    unsavedCells = [...unsavedCells, ...updates]
    const isStored = await updateTable(updates, areAlreadyShown)
    if (isStored || hasSession) unsavedCells = difference(unsavedCells, updates)
    return isStored
  }

  async function writeKeptCells(): Promise<void> {
    await determineUnsavedWorkOwner()
    const text = takeStoredUnsavedWork(getWorkId('cells'), t('dataSheet'))
    if (text !== undefined) await writeCells(JSON.parse(text), false)
  }

  return { writeCells, writeKeptCells }
}
