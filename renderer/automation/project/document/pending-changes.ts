import { delay } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { emitPageEvent } from './document-events'
import { useProcessStore } from './process-store'

/**
 * When the session has expired, the sign-in page opens after all pending changes are done, but no later than
 * after this time.
 */
const MAX_WAIT_BEFORE_SIGN_IN_MS = 2000
/**
 * When the user saves the robot, the save first waits for all pending changes, but no longer than this time.
 * This is longer than the usual time limit of a request.
 */
const MAX_WAIT_BEFORE_SAVE_MS = 30_000

/**
 * Manages changes whose requests are still in progress, such as a new name of a variable. The next save of
 * the robot has to wait for these changes, because they may also update the flows.
 */
export function createPendingChangeTracker() {
  const process = useProcessStore()

  /**
   * All changes whose requests are still in progress, each with a name for messages to the user. The name is
   * empty if the change can't get lost, because it is also kept in the session storage.
   */
  const pendingChanges = new Map<Promise<unknown>, string>()
  const failedNames = new Set<string>()

  /**
   * Makes the next save of the robot wait for a change whose request is still in progress, such as a new name
   * of a variable. If the change fails, the save fails, too. `name` describes the change in messages to the
   * user.
   */
  function delayNextSave<Result>(change: Promise<Result>, name = process.project.name): Promise<Result> {
    pendingChanges.set(change, name)
    return change.finally(() => pendingChanges.delete(change))
  }

  /**
   * Called when the session has expired. Waits a short time for pending changes, because some of them can
   * succeed without a session, such as new cells in the data table. Remembers the names of the changes that
   * fail.
   */
  function finishWithoutSession(): Promise<unknown> | undefined {
    emitPageEvent('store-typed-text')
    if (pendingChanges.size === 0) return undefined
    const changes = [...pendingChanges].map(([change, name]) => change.catch(() => failedNames.add(name)))
    return Promise.race([Promise.all(changes), delay(MAX_WAIT_BEFORE_SIGN_IN_MS)])
  }

  /**
   * Returns the names of all changes that may be lost because the session has expired. This includes flows
   * with unsaved changes that were deleted on another computer.
   */
  const getLostChangeNames = () => {
    const deletedNames = process.processList.flatMap(({ name, isDeletedElsewhere }) =>
      isDeletedElsewhere ? name : [],
    )
    return [...failedNames, ...pendingChanges.values(), ...deletedNames].filter(Boolean)
  }

  /**
   * Applies the text that the user is typing, and waits for all pending changes. Rejects if a change fails or
   * takes too long.
   */
  async function finishPendingChanges(): Promise<void> {
    emitPageEvent('store-typed-text')
    const changes = [...pendingChanges.keys()]
    const isLate = !(await Promise.race([Promise.allSettled(changes), delay(MAX_WAIT_BEFORE_SAVE_MS)]))
    if (isLate) {
      // Show a warning instead of an error message, because the requests are still in progress and the
      // changes may succeed later.
      void message.warning(t('changesUnderWay'))
      throw new ReportedError(t('changesUnderWay'))
    }
    await Promise.all(changes)
  }

  function reset(): void {
    pendingChanges.clear()
    failedNames.clear()
  }

  return { delayNextSave, finishPendingChanges, finishWithoutSession, getLostChangeNames, reset }
}
