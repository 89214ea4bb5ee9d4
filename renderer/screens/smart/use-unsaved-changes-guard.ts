import type { SmartChatTurn } from '@/api/console/smart'
import { SMARTCOMPONENT } from '@/app/route-names'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useRobotWorkStore } from '@/automation/project/document/robot-work-store'
import { shared } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import {
  determineUnsavedWorkOwner,
  isUnsavedWorkStored,
  takeStoredUnsavedWork,
  type UnsavedWork,
} from '@/foundation/page/stored-unsaved-work'
import { useRouteBack } from '@/foundation/page/navigation'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { bringThisWindowToFront } from '@/foundation/platform/window-moves'
import { confirm } from '@/ui'
import type { createChatContext } from './chat/chat-context'
import { isUnchangedTemplate } from './chat/question-templates'
import { isEmptyPrompt, type PromptDocument } from './prompt/prompt-document'
import type { SmartComp } from './versions/smart-comp'
import { loadAtomMetaAndInterpreter } from './versions/smart-version'

interface Draft {
  component: ReturnType<SmartComp['draft']>
  prompt: PromptDocument
  turns: SmartChatTurn[]
}

/**
 * Protects unsaved changes of a smart component (an action whose code a language model writes). Asks the user
 * before the page is closed. If the session expires, the changes are stored without asking, and restored
 * later.
 */
export function useUnsavedChangesGuard(
  smartComp: SmartComp,
  chat: ReturnType<typeof createChatContext>,
): { leave: () => Promise<void>; restoreUnsavedWork: () => Promise<void> } {
  const { editedNodeId, editingSmartComp } = smartComp
  const { getWorkId } = useRobotWorkStore()
  /**
   * The id under which unsaved changes are stored. A new action isn't part of the flow yet, so it has no id
   * of its own. Its changes are restored when the user creates the next action on this page.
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
    // When this page closes, the pending answer of the language model is lost. Store an error message instead
    // of the answer.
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
    // Go back only once, even after several clicks: a second step back would close the robot as well.
    if (!(await mayDiscard()) || isLeaving) return
    isLeaving = true
    // Ignore the second click of a double click. The editor is already visible then, and the click would
    // press the button at the same position.
    addEventListener('click', (click) => click.detail > 1 && click.stopPropagation(), {
      capture: true,
      once: true,
    })
    await useRouteBack()
    // If other unsaved input has kept this page open, the user must be able to leave it later.
    isLeaving = false
  }

  async function restoreUnsavedWork(): Promise<void> {
    await determineUnsavedWorkOwner()
    if (!isUnsavedWorkStored(id())) return
    await loadAtomMetaAndInterpreter()
    // Stop here if the user has closed the page in the meantime: `takeStoredUnsavedWork` removes the unsaved
    // changes from the session storage, so they would be lost.
    if (smartComp.signal.aborted) return
    const text = takeStoredUnsavedWork(id(), name(), smartComp.getStoredStates()[0])
    if (text === undefined) return
    const draft: Draft = JSON.parse(text)
    smartComp.restoreDraft(draft.component)
    chat.turns.value = draft.turns
    chat.prompt.value = draft.prompt
  }

  return { leave, restoreUnsavedWork }
}
