import { computed, onScopeDispose, shallowReactive, shallowRef } from 'vue'
import { chatCompletions, type ChatMessage } from '@/api/console/chat'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import type { ChatFileInfo } from './chat-file'
import type { MultiChatQuery } from './chat-query'

/** One turn. The robot gets the chosen ones as JSON, with the fields in this order. */
export interface ChatItem {
  id: string
  /** When it ended; 0 while it runs. */
  timestamp: number
  /** Its number, from 1. */
  time: number
  query: string
  answer: string
}

const LONGEST_FAILURE = 200

const said = (role: ChatMessage['role'], content: string) => ({ role, content })

/** A gateway's error may be a whole page. */
function failureText(failure: unknown): string {
  const text = failure instanceof Error ? failure.message : String(failure)
  return text.replace(/<[^>]*>/g, '').slice(0, LONGEST_FAILURE) || t('multiChat.responseError')
}

export function useChat({ maxTurns, model, isDraft }: MultiChatQuery, file?: ChatFileInfo) {
  const turns = shallowReactive<ChatItem[]>([])
  /** There while a turn runs. */
  const request = shallowRef<AbortController>()
  const isAtLimit = computed(() => turns.length >= maxTurns)

  /** The turns so far, or the file. */
  async function context(): Promise<ChatMessage[]> {
    if (!file) return turns.flatMap((turn) => [said('user', turn.query), said('assistant', turn.answer)])
    const text = await file.text
    if (file.problem) throw new Error(t(file.problem))
    return [said('user', text)]
  }

  async function ask(query: string): Promise<'too early' | void> {
    if (isAtLimit.value) return
    if (request.value) {
      void message.warning(t('multiChat.waitPreviousChatEnd'))
      return 'too early'
    }
    if (!query.trim()) return void message.warning(t('multiChat.enterCommand'))

    const rules = isDraft ? [said('system', t('multiChat.draft.schemaPrompt'))] : []
    const before = context()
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
      // A long file may still be read for a while.
      const messages = [...rules, ...(await Promise.race([before, stopped])), said('user', query)]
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
