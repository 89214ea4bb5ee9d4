import type { RunEvent, SubWindowAnswer, SubWindowReply } from '@common/run-protocol'
import { WINDOW_NAME } from '@common/windows'
import { createDeferred } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { GlobalModal } from '@/foundation/page/global-modal'
import { unpromptedDialogProps } from '@/foundation/page/unprompted-dialog'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { until } from '@vueuse/core'
import { delay } from 'es-toolkit'
import { shallowReactive } from 'vue'
import type { RunConnection } from './run-connection'
import { withIdAndTime } from './run-socket'
import { getQuestionId, getReplyFields, getRequestedWindowOptions } from './run-windows'

interface AskingRun {
  connection?: RunConnection
  /** True if the engine has started the run, for instance at a scheduled time. */
  isStartedByEngine?: boolean
  /** The ids of all questions that the robot has asked and the user hasn't answered yet. */
  openQuestionIds: Set<string>
}

/**
 * How long to wait for another question after the user has answered one. A robot may ask several questions in
 * a row.
 */
const NEXT_QUESTION_TIME_MS = 2000

const CANCELLED = { result_button: 'cancel' }

/**
 * Manages the windows in which running robots ask the user something. Answers are only sent to the runs that
 * `getUnfinishedRuns` returns.
 */
export function createQuestionWindowManager(getUnfinishedRuns: () => readonly AskingRun[]) {
  /**
   * All open questions of running robots, by the label of the window. Each entry contains the run that has
   * asked, and a function that cancels the question.
   */
  const openQuestions = shallowReactive(new Map<string, { run: AskingRun; cancel: () => void }>())

  function sendAnswer(run: AskingRun, reply: SubWindowAnswer): boolean {
    if (!getUnfinishedRuns().includes(run) || !run.openQuestionIds.delete(getQuestionId(reply))) return false
    run.connection?.send(withIdAndTime({ ...reply }))
    return true
  }

  /** Opens a form or chat window if a running robot has sent an event to ask the user something. */
  function openRequestedWindow(run: AskingRun, event: RunEvent): void {
    const options = getRequestedWindowOptions(event, run.isStartedByEngine)
    if (!options) return
    const reply = getReplyFields(event)
    if (run.openQuestionIds.has(getQuestionId(reply))) return
    run.openQuestionIds.add(getQuestionId(reply))
    // If the user closes the window without answering, this data is sent to the robot. Otherwise, the robot
    // would wait forever.
    const data = event.data.name === WINDOW_NAME.USERFORM ? CANCELLED : ''
    const cancel = () => {
      openQuestions.delete(options.label)
      sendAnswer(run, { ...reply, data })
    }
    openQuestions.set(options.label, { run, cancel })
    windowManager.createWindow(options, cancel).catch(() => {
      cancel()
      // Show a dialog, because the main window is minimised during the run. A message that disappears after
      // some seconds could be missed.
      GlobalModal.warning({
        ...unpromptedDialogProps,
        title: t('prompt'),
        content: t('robotRun.windowFailed'),
      })
    })
  }

  /**
   * Called when the engine requests a form or chat window without saying which run has asked. The user's
   * answer will be sent to the latest unfinished run. Returns false if there is no such run.
   */
  function assignQuestionToRun(reply: SubWindowReply): boolean {
    const run = getUnfinishedRuns().at(-1)
    run?.openQuestionIds.add(getQuestionId(reply))
    return run !== undefined
  }

  /**
   * Sends the user's answer from a form or chat window to the robot that has asked. Each question is only
   * answered once.
   */
  const sendReplyMessage = (reply: SubWindowAnswer) =>
    void getUnfinishedRuns().some((run) => sendAnswer(run, reply))

  /** Closes the windows with the questions of a run that has ended. The robot gets no answers. */
  function closeQuestionWindows(run: AskingRun): void {
    run.openQuestionIds.clear()
    for (const [label, question] of [...openQuestions]) {
      if (question.run !== run) continue
      openQuestions.delete(label)
      windowManager.closeWindow(label)
    }
  }

  function cancelQuestions(): void {
    for (const [label, { cancel }] of [...openQuestions]) {
      cancel()
      windowManager.closeWindow(label)
    }
  }

  async function waitForAnswers(): Promise<void> {
    while (openQuestions.size > 0) {
      await until(() => openQuestions.size).toBe(0)
      await delay(NEXT_QUESTION_TIME_MS)
    }
  }

  /**
   * Called when the session has expired, before the sign-in page opens. The user can still answer open
   * questions, because a run doesn't need the session. Resolves when all questions were answered or
   * cancelled.
   */
  function finishWithoutSession(): Promise<unknown> | undefined {
    if (openQuestions.size === 0) return undefined
    const cancelled = createDeferred()
    GlobalModal.info({
      ...unpromptedDialogProps,
      title: t('auth.sessionEnded'),
      content: t('unsaved.questionOpen'),
      okText: t('login'),
      wrapClassName: 'above-loading',
      onOk() {
        cancelQuestions()
        cancelled.resolve()
      },
    })
    return Promise.race([cancelled.promise, waitForAnswers()])
  }

  registerUnsavedWork({
    isDirty: () => openQuestions.size > 0,
    async saveOrAsk(exit, mayBeLost) {
      if (openQuestions.size === 0 || exit === 'screen') return true
      if (!(await mayBeLost())) return false
      // Once this page was closed, the user's answers can't reach the robot any more. So cancel the
      // questions.
      cancelQuestions()
      return true
    },
    finishWithoutSession,
  })

  return { openRequestedWindow, assignQuestionToRun, closeQuestionWindows, sendReplyMessage, waitForAnswers }
}
