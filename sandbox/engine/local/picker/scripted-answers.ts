import type { WebSocket } from 'ws'
import type { Arguments } from '../../http/arguments'

/** What a test wants the picker to do about its next request. */
export interface PickerScript {
  /** Sent as they are. None is silence. */
  replies?: object[]
  /** Without it the connection stays open. */
  closeAfterMs?: number
}

export function playScript(socket: WebSocket, script: Arguments): void {
  for (const reply of script.value('replies') ? script.list('replies') : []) {
    socket.send(JSON.stringify(reply))
  }
  if (script.optional('closeAfterMs')) setTimeout(() => socket.close(), script.wholeNumber('closeAfterMs'))
}
