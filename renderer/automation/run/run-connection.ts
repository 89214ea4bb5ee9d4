import type { RunEvent } from '@common/run-protocol'
import type { SocketMessage } from '@/foundation/transport/socket'
import { openRunSocket } from './run-socket'

const MAX_RECONNECTS = 4

interface RunListeners {
  onOpen(): void
  onEvent(event: RunEvent): void
  /** Called after the last attempt to reconnect has failed. */
  onLost(): void
}

export interface RunConnection {
  /** Sends a message to the run. If the connection is down, connects again first. */
  send(frame: SocketMessage): void
  /** Returns whether the last attempt to reconnect has failed. */
  isLost(): boolean
  close(): void
}

/**
 * Connects the main window to a run. If the connection is lost, the client reconnects automatically, but only
 * a limited number of times.
 */
export function connectToRun(url: string, { onOpen, onEvent, onLost }: RunListeners): RunConnection {
  const socket = openRunSocket(url, MAX_RECONNECTS, onEvent)
  const unsentMessages: SocketMessage[] = []
  // `SocketClient` sets this option to true when it stops trying to reconnect.
  const isLost = () => socket.OPTIONS.isDestory

  socket.bindOpen(() => {
    onOpen()
    for (const frame of unsentMessages.splice(0)) socket.send(frame)
  })
  socket.bindClose(() => isLost() && onLost())

  return {
    send(frame) {
      if (socket.isConnect()) return void socket.send(frame)
      unsentMessages.push(frame)
      if (socket.ws?.readyState !== WebSocket.CONNECTING) socket.create()
    },
    isLost,
    close: () => socket.destroy(),
  }
}
