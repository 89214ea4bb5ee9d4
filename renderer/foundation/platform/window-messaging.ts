import type { W2WMessage } from '@common/windows'
import { windowManager } from './platform'
import { listenToShell } from './shell-events'

/**
 * Returns functions with which two windows send messages to each other and receive them. `Messages` lists the
 * messages that each window can send, and `receivers` contains the label of the window that receives them.
 */
export function createWindowMessaging<
  Messages extends Record<keyof Messages, Pick<W2WMessage, 'type' | 'data'>>,
>(receivers: Record<keyof Messages, string>) {
  type Sender = keyof Messages & string

  function sendAs<From extends Sender>(from: From, message: Messages[From]): void {
    void windowManager.emitTo({ from, target: receivers[from], type: message.type, data: message.data })
  }

  /**
   * Calls `listener` for each message from the window `from`. Stops when the calling Vue component is
   * unmounted, or when the returned function is called.
   */
  function listenTo<From extends Sender>(
    from: From,
    listener: (message: Messages[From]) => void,
  ): () => void {
    // No window can pretend to be another one: Electron's main process checks the field `from` of each
    // message.
    const isFromSender = (received: W2WMessage): received is W2WMessage & Messages[From] =>
      received.from === from && received.target === receivers[from]
    return listenToShell('w2w', (received) => isFromSender(received) && listener(received))
  }

  return { sendAs, listenTo }
}
