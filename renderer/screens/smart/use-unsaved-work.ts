import type { SmartChatTurn } from '@/api/console/smart'
import { SMARTCOMPONENT } from '@/app/route-names'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useRobotWorkStore } from '@/automation/project/document/robot-work-store'
import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { loadWorkOwner, isWorkKept, takeKeptWork, type UnsavedWork } from '@/foundation/page/kept-work'
import { useRouteBack } from '@/foundation/page/navigation'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { bringThisWindowToFront } from '@/foundation/platform/window-moves'
import { confirm } from '@/ui'
import type { createChatContext } from './chat/chat-context'
import { isUnchangedTemplate } from './chat/question-templates'
import { isEmptyPrompt, type PromptDocument } from './prompt/prompt-document'
import type { SmartComp } from './versions/smart-comp'
import { loadParameterData } from './versions/smart-version'

interface Draft {
  component: ReturnType<SmartComp['draft']>
  prompt: PromptDocument
  turns: SmartChatTurn[]
}

/**
 * Protects the unsaved work of the smart component page. Before the user leaves the page, a dialog asks
 * whether the work may be lost. If the session expires, the work is kept without asking, and restored when
 * the user opens the same node again.
 */
export function useUnsavedWork(smartComp: SmartComp, chat: ReturnType<typeof createChatContext>) {
  const { editedNodeId, editingSmartComp } = smartComp
  const { getWorkId } = useRobotWorkStore()
  /**
   * Unsaved work is kept under the id of the node. A new component isn't in the flow yet, so there is no such
   * id. Its unsaved work appears in the next new component, and is called "smart component" in messages.
   */
  const id = () => getWorkId(`smart ${editedNodeId.value ?? ''}`)
  const name = () =>
    (editedNodeId.value && editingSmartComp.value?.title) || t('smartComponent.smartComponent')

  function isDirty(): boolean {
    emitPageEvent('store-typed-text')
    const isWritten = !isEmptyPrompt(chat.prompt.value) && !isUnchangedTemplate(chat.prompt.value)
    return smartComp.hasUnsaved() || chat.senderLoading.value || isWritten
  }

  const mayDiscard = shared(async () => {
    if (!isDirty()) return true
    bringThisWindowToFront()
    return confirm({
      title: t('smartComponent.leaveUnsaved'),
      content: t('common.unsavedIsLost'),
      okText: t('confirm'),
      cancelText: t('cancel'),
    })
  })

  function turns(): SmartChatTurn[] {
    if (!chat.pending.value) return chat.turns.value
    // The answer to the pending question will be lost when this page closes. Add an error message instead of
    // the answer.
    return [...chat.turns.value, { role: 'assistant', content: { text: t('smartComponent.requestFailed') } }]
  }

  function getWorkToKeep(): UnsavedWork[] {
    if (!isDirty()) return []
    const draft: Draft = { component: smartComp.draft(), prompt: chat.prompt.value, turns: turns() }
    return [{ id: id(), name: name(), text: JSON.stringify(draft), storedTexts: smartComp.getStoredStates() }]
  }

  let isLeaving = false
  registerUnsavedWork({
    route: SMARTCOMPONENT,
    isDirty,
    saveOrAsk: () => isLeaving || mayDiscard(),
    getWorkToKeep,
  })

  async function leave(): Promise<void> {
    // Go back only once, even after several clicks: a second step would close the robot as well.
    if (!(await mayDiscard()) || isLeaving) return
    isLeaving = true
    // After a double click, ignore the second click. At that moment, the editor is already visible, and the
    // click would press the editor's button at the same position.
    addEventListener('click', (click) => click.detail > 1 && click.stopPropagation(), {
      capture: true,
      once: true,
    })
    await useRouteBack()
    // The page may still be open, because other unsaved work has prevented the navigation. The user must be
    // able to try again.
    isLeaving = false
  }

  async function restoreUnsavedWork(): Promise<void> {
    await loadWorkOwner()
    if (!isWorkKept(id())) return
    await loadParameterData()
    // Stop here if the page was closed in the meantime: `takeKeptWork` removes the unsaved work from the session
    // storage, so the work would be lost.
    if (smartComp.signal.aborted) return
    const text = takeKeptWork(id(), name(), smartComp.getStoredStates()[0])
    if (text === undefined) return
    const draft: Draft = JSON.parse(text)
    smartComp.restoreDraft(draft.component)
    chat.turns.value = draft.turns
    chat.prompt.value = draft.prompt
  }

  return { leave, restoreUnsavedWork }
}
