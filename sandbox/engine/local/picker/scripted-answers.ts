import type { WebSocket } from 'ws'
import type { Arguments } from '../../http/arguments'

/** With this object, a test determines how the element picker responds to the next request. */
export interface PickerScript {
  /**
   * Messages that the element picker sends to the client. If this is missing, the element picker sends
   * nothing.
   */
  replies?: object[]
  /**
   * Time after which the element picker closes the connection. If this is missing, the connection stays open.
   */
  closeAfterMs?: number
}

export function sendPreparedReplies(socket: WebSocket, requestArguments: Arguments): void {
  for (const reply of requestArguments.value('replies') ? requestArguments.list('replies') : []) {
    socket.send(JSON.stringify(reply))
  }
  if (requestArguments.optionalText('closeAfterMs')) {
    setTimeout(() => socket.close(), requestArguments.wholeNumber('closeAfterMs'))
  }
}
