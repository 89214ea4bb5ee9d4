import { language, t } from '@/foundation/i18n/i18n'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { sseClient } from '@/foundation/transport/sse'

export interface AnswerReader {
  /** Called with each new part of the language model's answer. The part is never empty. */
  onPiece(piece: string): void
  signal: AbortSignal
}

/** The connection was closed before the language model had finished its answer. */
class IncompleteAnswerError extends Error {}

function pieceIn(data: string): string {
  try {
    const piece: unknown = JSON.parse(data).choices?.[0]?.delta?.content
    return typeof piece === 'string' ? piece : ''
  } catch (error) {
    console.warn(t('smartComponent.parseStreamDataFailed'), error)
    return ''
  }
}

/**
 * Sends a question to a language model, and passes the answer to `onPiece` part by part. Resolves when the
 * answer is complete. The question isn't repeated after a failure.
 */
export function askModel(path: string, question: object, { onPiece, signal }: AnswerReader): Promise<void> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted()
    signal.addEventListener('abort', () => reject(signal.reason), { once: true })

    function read({ data }: { data: string }): void {
      if (data.trim() === '[DONE]') {
        resolve()
        return stream.abort()
      }
      const piece = pieceIn(data)
      if (piece) onPiece(piece)
    }

    const stream = sseClient.post(getApiBaseUrl() + path, question, read, reject, {
      signal,
      // Don't log the received events: there are thousands of them, and they may contain text from the user's
      // documents.
      isQuiet: true,
      headers: { 'Content-Type': 'application/json', 'Accept-Language': language.value },
      onEnd: () => reject(new IncompleteAnswerError(t('smartComponent.answerBrokenOff'))),
    })
  })
}
