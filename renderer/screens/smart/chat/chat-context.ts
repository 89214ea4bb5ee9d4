import {
  smartChatStream,
  REPAIR_REQUEST,
  type SmartAnswer,
  type SmartChatRequest,
  type SmartChatTurn,
  type SmartType,
} from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { announce } from '@/automation/project/document/document-events'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { computed, shallowRef } from 'vue'
import { pageContext } from '../page-context'
import { documentOf, parseElementPrompt, type PromptDocument } from '../prompt/prompt-document'
import type { SmartComp } from '../versions/smart-comp'
import { applySmartMeta, describeFormer, prepareParameters } from '../versions/smart-version'
import { splitAnswer } from './split-answer'

/** A line of the run log that tells of an error in the component's code. */
export interface CodeError {
  content: string
  error_traceback: string
  formattedContent: string
}

/** With the history inside each past question, a request would double from one question to the next. */
const asPastQuestion = (request: SmartChatRequest): SmartChatTurn => ({
  role: 'user',
  content: 'chatHistory' in request ? { ...request, chatHistory: [] } : request,
})

export function createChatContext(smartComp: SmartComp) {
  const { editingSmartComp, signal } = smartComp
  const turns = shallowRef<SmartChatTurn[]>([])
  /** The question that is being written. */
  const prompt = shallowRef(documentOf())
  /** The answer that is awaited. */
  const pending = shallowRef<{ isGenerating: boolean }>()
  const senderLoading = computed(() => Boolean(pending.value))

  const addAnswer = (content: SmartAnswer) => (turns.value = [...turns.value, { role: 'assistant', content }])

  /** One without code belongs to the version that was asked about. */
  const keepAnswer = (text: string) => smartComp.updateCurrentVersionChatHistory(addAnswer({ text }))

  async function receive(request: SmartChatRequest) {
    let answer = ''
    let codeStart: number | undefined
    function onPiece(piece: string): void {
      answer += piece
      if (pending.value?.isGenerating) return
      const { code, isOpen } = splitAnswer(answer)
      if (isOpen) codeStart = Date.now()
      if (isOpen || code) pending.value = { isGenerating: true }
    }
    await smartChatStream(request, { onPiece, signal })
    return { ...splitAnswer(answer), duration: codeStart && (Date.now() - codeStart) / 1000 }
  }

  async function addVersion(smartCode: string, smartType: SmartType, answer: SmartAnswer): Promise<void> {
    const described = smartCodeToMeta({ code: smartCode }).catch((error) => {
      console.warn(t('smartComponent.parseComponentMetaFailed'), error)
      return null
    })
    const [meta, formerMeta] = await Promise.all([
      described,
      describeFormer(smartComp.describedFrom(editingSmartComp.value)),
      prepareParameters(),
    ])
    signal.throwIfAborted()
    announce('hand-over-typing')
    const definition = applySmartMeta(meta, editingSmartComp.value, formerMeta)
    const version = smartComp.getNextVersionNumber()
    const chatHistory = addAnswer({ ...answer, status: 'completed', smartCode, version })
    const detail = { packages: [], elements: [], chatHistory }
    smartComp.addNewVersion({ ...definition, version, smartType, smartCode, createTime: Date.now(), detail })
  }

  async function exchange(request: SmartChatRequest, smartType: SmartType): Promise<void> {
    turns.value = [...turns.value, asPastQuestion(request)]
    pending.value = { isGenerating: false }
    try {
      const { text, code, isOpen, duration } = await receive(request)
      if (code) await addVersion(code, smartType, { text, duration })
      else if (isOpen) keepAnswer(`${text}\n\n${t('smartComponent.answerBrokenOff')}`.trim())
      else if (text.trim()) keepAnswer(text)
      else throw new Error('The answer is empty')
    } catch (error) {
      if (signal.aborted) return
      console.warn(t('smartComponent.handleMessageFailed'), error)
      addAnswer({ text: t('smartComponent.requestFailed') })
    } finally {
      pending.value = undefined
    }
  }

  /** Says so when it isn't. */
  function isFree(): boolean {
    if (senderLoading.value) void message.warning(t('smartComponent.generatingPleaseWait'))
    return !senderLoading.value
  }

  async function sendChat(prompt: PromptDocument): Promise<void> {
    if (!isFree()) return
    const question = parseElementPrompt(prompt)
    const type = (smartComp.smartType.value ??= question.elements.length > 0 ? 'web_auto' : 'data_process')
    const chatHistory = editingSmartComp.value?.detail?.chatHistory ?? []
    await exchange({ sceneCode: `smart_${type}`, ...question, chatHistory }, type)
  }

  async function fixCode({ content, error_traceback, formattedContent }: CodeError): Promise<void> {
    const edited = editingSmartComp.value
    if (!edited || !isFree()) return
    const repair: SmartChatRequest = {
      sceneCode: `smart_${edited.smartType}`,
      user: REPAIR_REQUEST + formattedContent,
      needFix: true,
      fixInfo: { consoleLog: content, traceback: error_traceback },
      currentCode: edited.smartCode,
    }
    await exchange(repair, edited.smartType)
  }

  function restoreChatHistory(history?: SmartChatTurn[]): void {
    if (history?.length) turns.value = history
  }

  /** Not while an answer is awaited, which would land in another version's conversation. */
  function restoreVersion(version: number): void {
    if (!isFree()) return
    smartComp.switchToVersion(version)
    restoreChatHistory(editingSmartComp.value?.detail?.chatHistory)
  }

  return { turns, prompt, pending, senderLoading, sendChat, fixCode, restoreChatHistory, restoreVersion }
}

export const [provideChatContext, injectChatContext] =
  pageContext<ReturnType<typeof createChatContext>>('injectChatContext')
