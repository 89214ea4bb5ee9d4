import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { comeForward } from '@/foundation/platform/window-moves'
import { confirm, message } from '@/ui'
import { delay } from 'es-toolkit'
import { onScopeDispose } from 'vue'

/** So long the gate waits for the save before it offers to leave without. */
const PATIENCE_MS = 5000
const TOAST_SECONDS = 0.5

interface OpenRobot {
  save(): Promise<unknown>
  hasUnsaved(): boolean
  goBack(): Promise<unknown>
}

type Decision = 'saved' | 'given up' | 'stay'

/** The gate that every way out of the editor passes, and the two buttons that lead through it. */
export function useSaveAndLeave({ save, hasUnsaved, goBack }: OpenRobot) {
  const closing = new AbortController()
  const { signal: closed } = closing
  let isAsking = false
  /** One of the two buttons has passed the gate, so the route change that follows isn't asked about again. */
  let isOpen = false

  const trySave = shared(async () => {
    try {
      // The flow can be edited meanwhile.
      do await save()
      while (hasUnsaved() && !closed.aborted)
      return true
    } catch {
      return false
    }
  })

  async function offerToGiveUp(saved: Promise<boolean>): Promise<Decision> {
    const question = new AbortController()
    const answer = confirm({
      signal: AbortSignal.any([question.signal, closed]),
      title: t('networkError'),
      content: t('saveErrorAndQuit'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      wrapClassName: 'above-loading',
    }).then((isAgreed) => (isAgreed ? 'given up' : 'stay'))
    isAsking = true
    comeForward()
    // A save that succeeds late takes the question back.
    const decision = await Promise.race([answer, saved.then((isLate) => (isLate ? 'saved' : answer))])
    isAsking = false
    question.abort()
    return decision
  }

  /** Saves; where that fails or takes too long, the user decides. */
  const decide = shared(async (): Promise<Decision> => {
    const saved = trySave()
    if (await Promise.race([saved, delay(PATIENCE_MS).then(() => false)])) return 'saved'
    return closed.aborted ? 'stay' : offerToGiveUp(saved)
  })

  async function mayLeave(): Promise<boolean> {
    if (isOpen) return true
    if (isAsking) comeForward()
    return (await decide()) !== 'stay'
  }

  const stepBack = shared(async () => {
    // Another way may have led out meanwhile.
    if (closed.aborted) return
    isOpen = true
    await goBack().finally(() => (isOpen = false))
  })

  const leaveSaved = shared(async () => {
    if (closed.aborted) return
    void message.success(t('common.saveSuccess'), TOAST_SECONDS)
    // The toast's own promise can stay open for ever.
    await delay(TOAST_SECONDS * 1000)
    if (hasUnsaved() && (await decide()) === 'stay') return
    await stepBack()
    message.destroy()
  })

  const leaveByBackButton = shared(async () => {
    if (await trySave()) await leaveSaved()
    else void message.error(t('common.saveFailedRetry'))
  })

  const leaveByCloseButton = shared(async () => {
    const decision = await decide()
    if (decision === 'saved') await leaveSaved()
    else if (decision === 'given up') await stepBack()
  })

  onScopeDispose(() => closing.abort())

  return { mayLeave, leaveByBackButton, leaveByCloseButton }
}
