import type { SmartChatTurn } from '@/api/console/smart'
import { useKeptWorkStore } from '@/automation/project/document/kept-work-store'
import { t } from '@/foundation/i18n/i18n'
import type { createChatContext } from './chat/chat-context'
import type { PromptDocument } from './prompt/prompt-document'
import type { SmartComp } from './versions/smart-comp'
import { prepareParameters } from './versions/smart-version'

interface KeptDraft {
  component: ReturnType<SmartComp['draft']>
  prompt: PromptDocument
  turns: SmartChatTurn[]
}

/** What was written on the page when the session ran out comes back with the next visit of the same node. */
export function useKeptDraft(
  smartComp: SmartComp,
  chat: ReturnType<typeof createChatContext>,
  hasUnsaved: () => boolean,
) {
  const keptWork = useKeptWorkStore()
  const { editedNodeId, editingSmartComp } = smartComp
  /** One that is not in the flow yet comes back with the next new one, and is named as the palette names that. */
  const id = () => `smart ${editedNodeId.value ?? ''}`
  const name = () =>
    (editedNodeId.value && editingSmartComp.value?.title) || t('smartComponent.smartComponent')

  function turns(): SmartChatTurn[] {
    if (!chat.pending.value) return chat.turns.value
    // Its answer goes with this page.
    return [...chat.turns.value, { role: 'assistant', content: { text: t('smartComponent.requestFailed') } }]
  }

  keptWork.keepAlso(() => {
    if (!hasUnsaved()) return undefined
    const draft: KeptDraft = { component: smartComp.draft(), prompt: chat.prompt.value, turns: turns() }
    return { id: id(), name: name(), text: JSON.stringify(draft), storedTexts: smartComp.storedTexts() }
  })

  async function putBack(): Promise<void> {
    await keptWork.prepare()
    if (!keptWork.has(id())) return
    await prepareParameters()
    // A page that was left meanwhile would take it along.
    if (smartComp.signal.aborted) return
    const text = keptWork.take(id(), name(), smartComp.storedTexts()[0])
    if (text === undefined) return
    const draft: KeptDraft = JSON.parse(text)
    smartComp.restoreDraft(draft.component)
    chat.turns.value = draft.turns
    chat.prompt.value = draft.prompt
  }

  return { putBack }
}
