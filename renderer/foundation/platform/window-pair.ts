import type { W2WMessage } from '@common/windows'
import { windowManager } from './platform'
import { listenToShell } from './shell-events'

/** Two windows that talk to each other; `Messages` names what each of them may say. */
export function windowPair<Messages extends Record<keyof Messages, Pick<W2WMessage, 'type' | 'data'>>>(
  receiverOf: Record<keyof Messages, string>,
) {
  type Sender = keyof Messages & string

  function sendAs<From extends Sender>(from: From, said: Messages[From]): void {
    void windowManager.emitTo({ from, target: receiverOf[from], type: said.type, data: said.data })
  }

  /** Until the calling scope ends, or the answered function is called. */
  function listenTo<From extends Sender>(from: From, hear: (said: Messages[From]) => void): () => void {
    // The shell lets a window speak under its own name alone.
    const isFromThere = (sent: W2WMessage): sent is W2WMessage & Messages[From] =>
      sent.from === from && sent.target === receiverOf[from]
    return listenToShell('w2w', (sent) => isFromThere(sent) && hear(sent))
  }

  return { sendAs, listenTo }
}
