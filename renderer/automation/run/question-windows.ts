import type { RunEvent, SubWindowAnswer, SubWindowReply } from '@common/run-protocol'
import { WINDOW_NAME } from '@common/windows'
import { createDeferred } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { GlobalModal } from '@/foundation/page/global-modal'
import { unasked } from '@/foundation/page/unasked'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { windowManager } from '@/foundation/platform/platform'
import { until } from '@vueuse/core'
import { delay } from 'es-toolkit'
import { shallowReactive } from 'vue'
import type { RunConnection } from './run-connection'
import { stamped } from './run-socket'
import { questionOf, replyTo, windowAskedBy } from './run-windows'

interface AskingRun {
  connection?: RunConnection
  /** The engine has started it by itself. */
  isUnasked?: boolean
  /** Its forms and chats that have not been answered. */
  questions: Set<string>
}

/** So soon a robot asks its next question, where it has several. */
const NEXT_QUESTION_MS = 2000

const CANCELLED = { result_button: 'cancel' }

/** The windows in which robots ask their user. Only an unfinished run is sent an answer. */
export function createQuestionWindows(unfinishedRuns: () => readonly AskingRun[]) {
  /** Who asks in each open one, and how it is given up, by its window's label. */
  const asked = shallowReactive(new Map<string, { run: AskingRun; cancel: () => void }>())

  function answer(run: AskingRun, reply: SubWindowAnswer): boolean {
    if (!unfinishedRuns().includes(run) || !run.questions.delete(questionOf(reply))) return false
    run.connection?.send(stamped({ ...reply }))
    return true
  }

  /** Opens the window that the frame asks for, if it asks for one. */
  function openAskedWindow(run: AskingRun, event: RunEvent): void {
    const options = windowAskedBy(event, run.isUnasked)
    if (!options) return
    const reply = replyTo(event)
    if (run.questions.has(questionOf(reply))) return
    run.questions.add(questionOf(reply))
    // However a window goes without an answer, the robot must not wait for ever.
    const data = event.data.name === WINDOW_NAME.USERFORM ? CANCELLED : ''
    const cancel = () => {
      asked.delete(options.label)
      answer(run, { ...reply, data })
    }
    asked.set(options.label, { run, cancel })
    windowManager.createWindow(options, cancel).catch(() => {
      cancel()
      // A toast would be gone before the user is back from the run.
      GlobalModal.warning({ ...unasked, title: t('prompt'), content: t('robotRun.windowFailed') })
    })
  }

  /** For a window that the engine has opened by itself. Answers whether there is a run to take what it asks for. */
  function adoptQuestion(reply: SubWindowReply): boolean {
    const run = unfinishedRuns().at(-1)
    run?.questions.add(questionOf(reply))
    return run !== undefined
  }

  /** Hands a window's answer to the run that asked, once. */
  const sendReplyMessage = (reply: SubWindowAnswer) => void unfinishedRuns().some((run) => answer(run, reply))

  /** Its robot is done, and is sent no answer. */
  function closeQuestionsOf(run: AskingRun): void {
    run.questions.clear()
    for (const [label, question] of [...asked]) {
      if (question.run !== run) continue
      asked.delete(label)
      windowManager.closeWindow(label)
    }
  }

  function cancelQuestions(): void {
    for (const [label, { cancel }] of [...asked]) {
      cancel()
      windowManager.closeWindow(label)
    }
  }

  async function untilAnswered(): Promise<void> {
    while (asked.size > 0) {
      await until(() => asked.size).toBe(0)
      await delay(NEXT_QUESTION_MS)
    }
  }

  /** A run needs no session, and its user can still answer. */
  function finish(): Promise<unknown> | undefined {
    if (asked.size === 0) return undefined
    const givenUp = createDeferred()
    GlobalModal.info({
      ...unasked,
      title: t('auth.sessionEnded'),
      content: t('unsaved.questionOpen'),
      okText: t('login'),
      wrapClassName: 'above-loading',
      onOk() {
        cancelQuestions()
        givenUp.resolve()
      },
    })
    return Promise.race([givenUp.promise, untilAnswered()])
  }

  guardUnsaved({
    isDirty: () => asked.size > 0,
    async settle(way, mayBeLost) {
      if (asked.size === 0 || way === 'screen') return true
      if (!(await mayBeLost())) return false
      // Nobody could hand on an answer any more.
      cancelQuestions()
      return true
    },
    finish,
  })

  return { openAskedWindow, adoptQuestion, closeQuestionsOf, sendReplyMessage, untilAnswered }
}
