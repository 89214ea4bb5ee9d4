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

export function sendPreparedReplies(socket: WebSocket, script: Arguments): void {
  for (const reply of script.value('replies') ? script.list('replies') : []) {
    socket.send(JSON.stringify(reply))
  }
  if (script.optionalText('closeAfterMs')) {
    setTimeout(() => socket.close(), script.wholeNumber('closeAfterMs'))
  }
}
