import type { WebSocket } from 'ws'
import type { Arguments } from '../../http/arguments'

/** Prepared by a test: what the picker does when it receives the next request. */
export interface PickerScript {
  /** Messages that the picker sends without any change. If this is missing, the picker sends nothing. */
  replies?: object[]
  /** Time after which the picker closes the connection. If this is missing, the connection stays open. */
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
