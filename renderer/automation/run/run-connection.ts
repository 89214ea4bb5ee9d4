import type { RunEvent } from '@common/run-protocol'
import type { SocketMessage } from '@/foundation/transport/socket'
import { openRunSocket } from './run-socket'

const MAX_RECONNECTS = 4

interface RunListeners {
  onOpen(): void
  onEvent(event: RunEvent): void
  /** Called when the connection is lost and all attempts to reconnect have failed. */
  onLost(): void
}

export interface RunConnection {
  /** Sends a message to the running robot. If the connection is lost, connects again first. */
  send(frame: SocketMessage): void
  /** Whether the connection is lost and all attempts to reconnect have failed. */
  isLost(): boolean
  close(): void
}

/**
 * Connects to a run, to exchange messages with the running robot. If the connection is lost, reconnects
 * automatically, but only a limited number of times.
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
