import { language, t } from '@/foundation/i18n/i18n'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { sseClient } from '@/foundation/transport/sse'

export interface AnswerReader {
  /** The next piece of the answer; never an empty one. */
  onPiece(piece: string): void
  signal: AbortSignal
}

/** The stream has closed before the model said that it was done. */
class AnswerBrokenOff extends Error {}

function pieceIn(data: string): string {
  try {
    const piece: unknown = JSON.parse(data).choices?.[0]?.delta?.content
    return typeof piece === 'string' ? piece : ''
  } catch (error) {
    console.warn(t('smartComponent.parseStreamDataFailed'), error)
    return ''
  }
}

/** Asks the model, once. Resolves when its answer is whole; rejects with the failure, or the signal's reason. */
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
      // Thousands of pieces, which may quote the user's documents.
      isQuiet: true,
      headers: { 'Content-Type': 'application/json', 'Accept-Language': language.value },
      onEnd: () => reject(new AnswerBrokenOff(t('smartComponent.answerBrokenOff'))),
    })
  })
}
