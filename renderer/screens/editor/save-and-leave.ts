import { t } from '@/foundation/i18n/i18n'
import { confirm, message } from '@/ui'
import { delay } from 'es-toolkit'
import { onScopeDispose } from 'vue'

/** So long a request to close waits for the save before it offers to leave without. */
const PATIENCE_MS = 5000
const TOAST_SECONDS = 0.5

interface OpenRobot {
  save(): Promise<unknown>
  hasUnsaved(): boolean
  goBack(): Promise<unknown>
}

/** The one way out of the editor, for the toolbar's back button and the window's close button. */
export function useSaveAndLeave({ save, hasUnsaved, goBack }: OpenRobot) {
  /** The attempt under way; answers whether the robot was saved. */
  let leaving: Promise<boolean> | undefined
  /** False once the user has left without the save, or has chosen to stay. */
  let isWanted = false
  let question: AbortController | undefined
  let watchdog: ReturnType<typeof setTimeout> | undefined

  function settle(): void {
    isWanted = false
    clearTimeout(watchdog)
    question?.abort()
    question = undefined
  }

  async function leave(): Promise<void> {
    settle()
    await goBack()
  }

  async function attempt(): Promise<boolean> {
    try {
      await save()
      if (!isWanted) return true
      clearTimeout(watchdog)
      void message.success(t('common.saveSuccess'), TOAST_SECONDS)
      // The toast's own promise can stay open for ever.
      await delay(TOAST_SECONDS * 1000)
      // The flow could be edited meanwhile.
      while (isWanted && hasUnsaved()) await save()
    } catch {
      return false
    }
    if (isWanted) await leave()
    return true
  }

  function saveAndLeave(): Promise<boolean> {
    isWanted = true
    return (leaving ??= attempt().finally(() => (leaving = undefined)))
  }

  function offerToLeaveUnsaved(): void {
    clearTimeout(watchdog)
    if (!isWanted || question) return
    question = new AbortController()
    void confirm({
      signal: question.signal,
      title: t('networkError'),
      content: t('saveErrorAndQuit'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      onOk: () => void leave(),
      onCancel: settle,
    })
  }

  async function leaveByBackButton(): Promise<void> {
    if (!(await saveAndLeave())) void message.error(t('common.saveFailedRetry'))
  }

  async function leaveByCloseButton(): Promise<void> {
    clearTimeout(watchdog)
    watchdog = setTimeout(offerToLeaveUnsaved, PATIENCE_MS)
    if (!(await saveAndLeave())) offerToLeaveUnsaved()
  }

  onScopeDispose(settle)

  return { leaveByBackButton, leaveByCloseButton }
}
