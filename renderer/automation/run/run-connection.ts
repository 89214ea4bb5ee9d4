import type { RunEvent } from '@common/run-protocol'
import type { SocketMessage } from '@/foundation/transport/socket'
import { openRunSocket } from './run-socket'

const RECONNECTS = 5

interface RunListeners {
  onOpen(): void
  onEvent(event: RunEvent): void
  /** No further try will be made. */
  onLost(): void
}

export interface RunConnection {
  /** Connects first where the line is down. */
  send(frame: SocketMessage): void
  close(): void
}

/** The main window's line to one run. */
export function connectToRun(url: string, { onOpen, onEvent, onLost }: RunListeners): RunConnection {
  const socket = openRunSocket(url, RECONNECTS, onEvent)
  const waiting: SocketMessage[] = []

  socket.bindOpen(() => {
    onOpen()
    for (const frame of waiting.splice(0)) socket.send(frame)
  })
  socket.bindClose(() => socket.OPTIONS.reconnectCount === 0 && onLost())

  return {
    send(frame) {
      if (socket.isConnect()) return void socket.send(frame)
      waiting.push(frame)
      if (socket.ws?.readyState !== WebSocket.CONNECTING) socket.create()
    },
    close: () => socket.destroy(),
  }
}
