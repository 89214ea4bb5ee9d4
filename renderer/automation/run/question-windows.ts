import type { RunEvent, SubWindowAnswer } from '@common/run-protocol'
import { WINDOW_NAME } from '@common/windows'
import { t } from '@/foundation/i18n/i18n'
import { GlobalModal } from '@/foundation/page/global-modal'
import { windowManager } from '@/foundation/platform/platform'
import type { RunConnection } from './run-connection'
import { stamped } from './run-socket'
import { questionOf, replyTo, windowAskedBy } from './run-windows'

interface AskingRun {
  connection?: RunConnection
  /** Its forms and chats that have not been answered. */
  questions: Set<string>
}

const CANCELLED = { result_button: 'cancel' }

/** Those that the engine has opened by itself, under the name of their kind. */
const ENGINE_WINDOWS = [WINDOW_NAME.LOGWIN, WINDOW_NAME.USERFORM, WINDOW_NAME.MULTICHAT]

/** The windows in which robots ask their user. Only an unfinished run is sent an answer. */
export function createQuestionWindows(unfinishedRuns: () => readonly AskingRun[]) {
  /** How each of them is given up, by its window's label. */
  const asked = new Map<string, () => void>()

  function answer(run: AskingRun, reply: SubWindowAnswer): boolean {
    if (!unfinishedRuns().includes(run) || !run.questions.delete(questionOf(reply))) return false
    run.connection?.send(stamped({ ...reply }))
    return true
  }

  /** Opens the window that the frame asks for, if it asks for one. */
  function openAskedWindow(run: AskingRun, event: RunEvent): void {
    const options = windowAskedBy(event)
    if (!options) return
    const reply = replyTo(event)
    if (run.questions.has(questionOf(reply))) return
    run.questions.add(questionOf(reply))
    // However a window goes without an answer, the robot must not wait for ever.
    const data = event.data.name === WINDOW_NAME.USERFORM ? CANCELLED : ''
    const cancel = () => answer(run, { ...reply, data })
    asked.set(options.label, cancel)
    windowManager.createWindow(options, cancel).catch(() => {
      cancel()
      // A toast would be gone before the user is back from the run.
      GlobalModal.warning({ title: t('prompt'), content: t('robotRun.windowFailed') })
    })
  }

  /** Hands a window's answer to the run that asked, once. */
  const sendReplyMessage = (reply: SubWindowAnswer) => void unfinishedRuns().some((run) => answer(run, reply))

  /** Their robots are done, and are sent no answer. */
  function closeCreatedWindows(): void {
    for (const run of unfinishedRuns()) run.questions.clear()
    for (const label of [...ENGINE_WINDOWS, ...asked.keys()]) windowManager.closeWindow(label)
    asked.clear()
  }

  /** For a page that goes: nobody could hand on an answer any more. */
  function cancelQuestions(): void {
    for (const [label, cancel] of asked) {
      cancel()
      windowManager.closeWindow(label)
    }
    asked.clear()
  }

  return { openAskedWindow, sendReplyMessage, closeCreatedWindows, cancelQuestions }
}
