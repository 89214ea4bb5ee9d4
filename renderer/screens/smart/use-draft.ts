import type { SmartChatTurn } from '@/api/console/smart'
import { SMARTCOMPONENT } from '@/app/route-names'
import { announce } from '@/automation/project/document/document-events'
import { useRobotWorkStore } from '@/automation/project/document/robot-work-store'
import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { findOwner, hasWork, takeWork, type Work } from '@/foundation/page/kept-work'
import { useRouteBack } from '@/foundation/page/navigation'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { comeForward } from '@/foundation/platform/window-moves'
import { confirm } from '@/ui'
import type { createChatContext } from './chat/chat-context'
import { isTemplate } from './chat/starters'
import { isEmptyPrompt, type PromptDocument } from './prompt/prompt-document'
import type { SmartComp } from './versions/smart-comp'
import { prepareParameters } from './versions/smart-version'

interface Draft {
  component: ReturnType<SmartComp['draft']>
  prompt: PromptDocument
  turns: SmartChatTurn[]
}

/**
 * Nothing that was written on the page is dropped without a question. Where the page has to go without one, it comes
 * back with the next visit of the same node.
 */
export function useDraft(smartComp: SmartComp, chat: ReturnType<typeof createChatContext>) {
  const { editedNodeId, editingSmartComp } = smartComp
  const { workId } = useRobotWorkStore()
  /** One that is not in the flow yet comes back with the next new one, and is named as the palette names that. */
  const id = () => workId(`smart ${editedNodeId.value ?? ''}`)
  const name = () =>
    (editedNodeId.value && editingSmartComp.value?.title) || t('smartComponent.smartComponent')

  function isDirty(): boolean {
    announce('hand-over-typing')
    const isWritten = !isEmptyPrompt(chat.prompt.value) && !isTemplate(chat.prompt.value)
    return smartComp.hasUnsaved() || chat.senderLoading.value || isWritten
  }

  const mayDrop = shared(async () => {
    if (!isDirty()) return true
    comeForward()
    return confirm({
      title: t('smartComponent.leaveUnsaved'),
      content: t('common.unsavedIsLost'),
      okText: t('confirm'),
      cancelText: t('cancel'),
    })
  })

  function turns(): SmartChatTurn[] {
    if (!chat.pending.value) return chat.turns.value
    // Its answer goes with this page.
    return [...chat.turns.value, { role: 'assistant', content: { text: t('smartComponent.requestFailed') } }]
  }

  function toKeep(): Work[] {
    if (!isDirty()) return []
    const draft: Draft = { component: smartComp.draft(), prompt: chat.prompt.value, turns: turns() }
    return [{ id: id(), name: name(), text: JSON.stringify(draft), storedTexts: smartComp.storedTexts() }]
  }

  let isLeaving = false
  guardUnsaved({ route: SMARTCOMPONENT, isDirty, settle: () => isLeaving || mayDrop(), toKeep })

  async function leave(): Promise<void> {
    // A second step back would leave the robot as well.
    if (!(await mayDrop()) || isLeaving) return
    isLeaving = true
    // The rest of a double click would land on the editor's button in the same place.
    addEventListener('click', (click) => click.detail > 1 && click.stopPropagation(), {
      capture: true,
      once: true,
    })
    await useRouteBack()
    // Another room's unsaved work may have kept the page.
    isLeaving = false
  }

  async function putBack(): Promise<void> {
    await findOwner()
    if (!hasWork(id())) return
    await prepareParameters()
    // A page that was left meanwhile would take it along.
    if (smartComp.signal.aborted) return
    const text = takeWork(id(), name(), smartComp.storedTexts()[0])
    if (text === undefined) return
    const draft: Draft = JSON.parse(text)
    smartComp.restoreDraft(draft.component)
    chat.turns.value = draft.turns
    chat.prompt.value = draft.prompt
  }

  return { leave, putBack }
}
