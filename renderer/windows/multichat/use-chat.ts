import { computed, onScopeDispose, shallowReactive, shallowRef } from 'vue'
import { chatCompletions, type ChatMessage } from '@/api/console/chat'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import type { ChatFileInfo } from './chat-file'
import type { MultiChatQuery } from './chat-query'

/**
 * A question in the chat, with its answer. The running robot receives the selected questions and answers as
 * JSON, with the fields in this order.
 */
export interface ChatItem {
  id: string
  /** The time when the answer was complete. 0 while the answer is being received. */
  timestamp: number
  /** The number of the question in the chat. The first question has the number 1. */
  time: number
  query: string
  answer: string
}

const LONGEST_FAILURE = 200

const entry = (role: ChatMessage['role'], content: string) => ({ role, content })

/**
 * Returns a short error message. A proxy may respond with a whole HTML page, so remove the HTML tags and
 * shorten the text.
 */
function failureText(failure: unknown): string {
  const text = failure instanceof Error ? failure.message : String(failure)
  return text.replace(/<[^>]*>/g, '').slice(0, LONGEST_FAILURE) || t('multiChat.responseError')
}

export function useChat({ maxTurns, model, isDraft }: MultiChatQuery, file?: ChatFileInfo) {
  const turns = shallowReactive<ChatItem[]>([])
  /** Cancels the request for the current answer. Undefined if no answer is being received. */
  const request = shallowRef<AbortController>()
  const isAtLimit = computed(() => turns.length >= maxTurns)

  /**
   * Returns the messages that are sent before the new question: the earlier questions and answers, or the
   * text of the file.
   */
  async function loadContext(): Promise<ChatMessage[]> {
    if (!file) return turns.flatMap((turn) => [entry('user', turn.query), entry('assistant', turn.answer)])
    const text = await file.text
    if (file.problem) throw new Error(t(file.problem))
    return [entry('user', text)]
  }

  async function ask(query: string): Promise<'too early' | void> {
    if (isAtLimit.value) return
    if (request.value) {
      void message.warning(t('multiChat.waitPreviousChatEnd'))
      return 'too early'
    }
    if (!query.trim()) return void message.warning(t('multiChat.enterCommand'))

    const rules = isDraft ? [entry('system', t('multiChat.draft.schemaPrompt'))] : []
    const contextMessages = loadContext()
    const turn = shallowReactive({
      id: generateUuid(),
      timestamp: 0,
      time: turns.length + 1,
      query,
      answer: '',
    })
    turns.push(turn)
    request.value = new AbortController()
    const { signal } = request.value
    const stopped = new Promise<never>((_, reject) => signal.addEventListener('abort', reject))
    try {
      // Reading a long file may take some time. If the user stops the answer before that, don't wait for the
      // file.
      const messages = [...rules, ...(await Promise.race([contextMessages, stopped])), entry('user', query)]
      await chatCompletions(
        { messages, ...(model && { model }) },
        { signal, onPiece: (piece) => (turn.answer += piece) },
      )
    } catch (failure) {
      if (!signal.aborted) turn.answer += (turn.answer && '\n\n') + failureText(failure)
    }
    turn.answer ||= t('canceled')
    turn.timestamp = Date.now()
    request.value = undefined
  }

  const stop = () => request.value?.abort()
  onScopeDispose(stop)

  return { turns, isAtLimit, ask, stop }
}
