import type { CellUpdate } from '@/api/engine/data-table'
import { t } from '@/foundation/i18n/i18n'
import { findOwner, takeWork } from '@/foundation/page/kept-work'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { difference } from 'es-toolkit'
import { useRobotWorkStore } from '../document/robot-work-store'

/** Cells that are on their way when the session runs out are written again when the same account opens the robot. */
export function createCellWriter(write: (updates: CellUpdate[], areShown: boolean) => Promise<boolean>) {
  const { workId } = useRobotWorkStore()
  let unsent: CellUpdate[] = []
  let hasSession = true

  guardUnsaved({
    // The robot's own save waits for them.
    isDirty: () => false,
    settle: () => true,
    finish: () => void (hasSession = false),
    toKeep: () =>
      unsent.length > 0 ? [{ id: workId('cells'), name: t('dataSheet'), text: JSON.stringify(unsent) }] : [],
  })

  /** Answers whether the engine has taken them. */
  async function writeCells(updates: CellUpdate[], areShown = true): Promise<boolean> {
    unsent = [...unsent, ...updates]
    const isTaken = await write(updates, areShown)
    if (isTaken || hasSession) unsent = difference(unsent, updates)
    return isTaken
  }

  async function putBack(): Promise<void> {
    await findOwner()
    const text = takeWork(workId('cells'), t('dataSheet'))
    if (text !== undefined) await writeCells(JSON.parse(text), false)
  }

  return { writeCells, putBack }
}
