import {
  streamSmartComponentAnswer,
  REPAIR_REQUEST,
  type SmartAnswer,
  type SmartChatRequest,
  type SmartChatTurn,
  type SmartType,
} from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { computed, shallowRef } from 'vue'
import { createPageContext } from '../create-page-context'
import { createPromptDocument, parseElementPrompt, type PromptDocument } from '../prompt/prompt-document'
import type { SmartComp } from '../versions/smart-comp'
import { applySmartMeta, loadVersionDescription, loadAtomMetaAndInterpreter } from '../versions/smart-version'
import { splitAnswer } from './split-answer'

/** An error in the Python code that the language model has written, as reported in the log of a run. */
export interface CodeError {
  content: string
  error_traceback: string
  formattedContent: string
}

/**
 * Creates the entry for a question in the chat history. The earlier history, which each question is sent
 * with, is removed from the entry. Otherwise, each request would be twice as long as the previous one.
 */
const toHistoryEntry = (request: SmartChatRequest): SmartChatTurn => ({
  role: 'user',
  content: 'chatHistory' in request ? { ...request, chatHistory: [] } : request,
})

export function createChatContext(smartComp: SmartComp) {
  const { editingSmartComp, signal } = smartComp
  const turns = shallowRef<SmartChatTurn[]>([])
  /** The question that the user is writing to the language model. */
  const prompt = shallowRef(createPromptDocument())
  /**
   * Set while the client waits for an answer of the language model. `isGenerating` becomes true when the
   * model begins to write code.
   */
  const pending = shallowRef<{ isGenerating: boolean }>()
  const senderLoading = computed(() => Boolean(pending.value))

  const addAnswer = (content: SmartAnswer) => (turns.value = [...turns.value, { role: 'assistant', content }])

  /**
   * Adds an answer without code to the chat. Only answers with code create a new version of the component, so
   * this answer is stored in the chat history of the current version.
   */
  const addAnswerWithoutCode = (text: string) =>
    smartComp.updateCurrentVersionChatHistory(addAnswer({ text }))

  async function receiveAnswer(request: SmartChatRequest) {
    let answer = ''
    let codeStart: number | undefined
    function onPiece(piece: string): void {
      answer += piece
      if (pending.value?.isGenerating) return
      const { code, isOpen } = splitAnswer(answer)
      if (isOpen) codeStart = Date.now()
      if (isOpen || code) pending.value = { isGenerating: true }
    }
    await streamSmartComponentAnswer(request, { onPiece, signal })
    return { ...splitAnswer(answer), duration: codeStart && (Date.now() - codeStart) / 1000 }
  }

  async function addVersion(smartCode: string, smartType: SmartType, answer: SmartAnswer): Promise<void> {
    const described = smartCodeToMeta({ code: smartCode }).catch((error) => {
      console.warn(t('smartComponent.parseComponentMetaFailed'), error)
      return null
    })
    const [meta, formerMeta] = await Promise.all([
      described,
      loadVersionDescription(smartComp.findParameterSource(editingSmartComp.value)),
      loadAtomMetaAndInterpreter(),
    ])
    signal.throwIfAborted()
    emitPageEvent('store-typed-text')
    const definition = applySmartMeta(meta, editingSmartComp.value, formerMeta)
    const version = smartComp.getNextVersionNumber()
    const chatHistory = addAnswer({ ...answer, status: 'completed', smartCode, version })
    const detail = { packages: [], elements: [], chatHistory }
    smartComp.addNewVersion({ ...definition, version, smartType, smartCode, createTime: Date.now(), detail })
  }

  async function requestAnswer(request: SmartChatRequest, smartType: SmartType): Promise<void> {
    turns.value = [...turns.value, toHistoryEntry(request)]
    pending.value = { isGenerating: false }
    try {
      const { text, code, isOpen, duration } = await receiveAnswer(request)
      if (code) await addVersion(code, smartType, { text, duration })
      else if (isOpen) addAnswerWithoutCode(`${text}\n\n${t('smartComponent.answerBrokenOff')}`.trim())
      else if (text.trim()) addAnswerWithoutCode(text)
      else throw new Error('The answer is empty')
    } catch (error) {
      if (signal.aborted) return
      console.warn(t('smartComponent.handleMessageFailed'), error)
      addAnswer({ text: t('smartComponent.requestFailed') })
    } finally {
      pending.value = undefined
    }
  }

  /**
   * Returns whether the user can send a question. If the language model is still answering the previous one,
   * shows a message and returns false.
   */
  function checkIdle(): boolean {
    if (senderLoading.value) void message.warning(t('smartComponent.generatingPleaseWait'))
    return !senderLoading.value
  }

  async function sendChat(prompt: PromptDocument): Promise<void> {
    if (!checkIdle()) return
    const question = parseElementPrompt(prompt)
    const type = (smartComp.smartType.value ??= question.elements.length > 0 ? 'web_auto' : 'data_process')
    const chatHistory = editingSmartComp.value?.detail?.chatHistory ?? []
    await requestAnswer({ sceneCode: `smart_${type}`, ...question, chatHistory }, type)
  }

  async function fixCode({ content, error_traceback, formattedContent }: CodeError): Promise<void> {
    const edited = editingSmartComp.value
    if (!edited || !checkIdle()) return
    const repair: SmartChatRequest = {
      sceneCode: `smart_${edited.smartType}`,
      user: REPAIR_REQUEST + formattedContent,
      needFix: true,
      fixInfo: { consoleLog: content, traceback: error_traceback },
      currentCode: edited.smartCode,
    }
    await requestAnswer(repair, edited.smartType)
  }

  function restoreChatHistory(history?: SmartChatTurn[]): void {
    if (history?.length) turns.value = history
  }

  /**
   * Switches to another version of the code and to its chat. This isn't possible while the language model is
   * answering, because the answer would be added to the wrong chat.
   */
  function restoreVersion(version: number): void {
    if (!checkIdle()) return
    smartComp.switchToVersion(version)
    restoreChatHistory(editingSmartComp.value?.detail?.chatHistory)
  }

  return { turns, prompt, pending, senderLoading, sendChat, fixCode, restoreChatHistory, restoreVersion }
}

export const [provideChatContext, injectChatContext] =
  createPageContext<ReturnType<typeof createChatContext>>('injectChatContext')
