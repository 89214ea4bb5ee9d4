import { announce } from '@/automation/project/document/document-events'
import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { useRouteBack } from '@/foundation/page/navigation'
import { comeForward } from '@/foundation/platform/window-moves'
import { confirm } from '@/ui'
import { onBeforeRouteLeave } from 'vue-router'
import type { createChatContext } from './chat/chat-context'
import { isEmptyPrompt } from './prompt/prompt-document'
import type { SmartComp } from './versions/smart-comp'

/** Nothing that was written on the page is dropped without a question, whichever way leads out. */
export function useDraft(smartComp: SmartComp, chat: ReturnType<typeof createChatContext>) {
  function hasUnsaved(): boolean {
    announce('hand-over-typing')
    return smartComp.hasUnsaved() || chat.senderLoading.value || !isEmptyPrompt(chat.prompt.value)
  }

  const mayDrop = shared(async () => {
    if (!hasUnsaved()) return true
    comeForward()
    return confirm({
      title: t('smartComponent.leaveUnsaved'),
      content: t('common.unsavedIsLost'),
      okText: t('confirm'),
      cancelText: t('cancel'),
    })
  })

  let isLeaving = false
  onBeforeRouteLeave(() => isLeaving || mayDrop())

  async function leave(): Promise<void> {
    // A second step back would leave the robot as well.
    if (!(await mayDrop()) || isLeaving) return
    isLeaving = true
    // The rest of a double click would land on the editor's button in the same place.
    addEventListener('click', (click) => click.detail > 1 && click.stopPropagation(), {
      capture: true,
      once: true,
    })
    useRouteBack()
  }

  return { hasUnsaved, mayDrop, leave }
}
