import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { bringThisWindowToFront } from '@/foundation/platform/window-moves'
import { confirm, message } from '@/ui'
import { delay } from 'es-toolkit'
import { onScopeDispose } from 'vue'

/** If saving the robot takes longer than this, a dialog offers to leave the editor without saving. */
const SAVE_TIMEOUT_MS = 5000
const TOAST_SECONDS = 0.5

interface OpenRobot {
  save(): Promise<unknown>
  hasUnsaved(): boolean
  goBack(): Promise<unknown>
}

type Decision = 'saved' | 'given up' | 'stay'

/**
 * Returns three functions that save the robot before the user leaves the editor. `leaveByBackButton` and
 * `leaveByCloseButton` are called when the user clicks the back button of the editor or the close button of
 * the window. `mayLeave` is called before the editor closes in any way, and resolves to false if the user
 * wants to stay.
 */
export function useEditorExit({ save, hasUnsaved, goBack }: OpenRobot) {
  const closeController = new AbortController()
  const { signal: editorClosed } = closeController
  let isAsking = false
  /**
   * True while the editor closes after a click on its back button or on the close button of the window. Then
   * the robot is already saved, or the user has decided to leave without saving. So `mayLeave` must not ask
   * again.
   */
  let isLeaving = false

  const trySave = shared(async () => {
    try {
      // Save again if the user has changed the robot during the save.
      do await save()
      while (hasUnsaved() && !editorClosed.aborted)
      return true
    } catch {
      return false
    }
  })

  async function askToLeaveUnsaved(saved: Promise<boolean>): Promise<Decision> {
    const question = new AbortController()
    const answer = confirm({
      signal: AbortSignal.any([question.signal, editorClosed]),
      title: t('networkError'),
      content: t('saveErrorAndQuit'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      wrapClassName: 'above-loading',
    }).then((isAgreed) => (isAgreed ? 'given up' : 'stay'))
    isAsking = true
    bringThisWindowToFront()
    // If the robot is saved while the dialog is still open, the question is obsolete. So close the dialog and
    // leave the editor.
    const decision = await Promise.race([answer, saved.then((isLate) => (isLate ? 'saved' : answer))])
    isAsking = false
    question.abort()
    return decision
  }

  /** Saves the robot. If that fails or takes too long, asks the user whether to leave without saving. */
  const decide = shared(async (): Promise<Decision> => {
    const saved = trySave()
    if (await Promise.race([saved, delay(SAVE_TIMEOUT_MS).then(() => false)])) return 'saved'
    return editorClosed.aborted ? 'stay' : askToLeaveUnsaved(saved)
  })

  async function mayLeave(): Promise<boolean> {
    if (isLeaving) return true
    if (isAsking) bringThisWindowToFront()
    return (await decide()) !== 'stay'
  }

  const leaveEditor = shared(async () => {
    // Do nothing if the user has already left the editor in another way.
    if (editorClosed.aborted) return
    isLeaving = true
    await goBack().finally(() => (isLeaving = false))
  })

  const leaveSaved = shared(async () => {
    if (editorClosed.aborted) return
    void message.success(t('common.saveSuccess'), TOAST_SECONDS)
    // Wait until the success message disappears. The promise of `message.success` may never be settled, so
    // use a delay.
    await delay(TOAST_SECONDS * 1000)
    if (hasUnsaved() && (await decide()) === 'stay') return
    await leaveEditor()
    message.destroy()
  })

  const leaveByBackButton = shared(async () => {
    if (await trySave()) await leaveSaved()
    else void message.error(t('common.saveFailedRetry'))
  })

  const leaveByCloseButton = shared(async () => {
    const decision = await decide()
    if (decision === 'saved') await leaveSaved()
    else if (decision === 'given up') await leaveEditor()
  })

  onScopeDispose(() => closeController.abort())

  return { mayLeave, leaveByBackButton, leaveByCloseButton }
}
