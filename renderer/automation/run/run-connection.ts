import type { RunEvent } from '@common/run-protocol'
import type { SocketMessage } from '@/foundation/transport/socket'
import { openRunSocket } from './run-socket'

const RECONNECTS = 4

interface RunListeners {
  onOpen(): void
  onEvent(event: RunEvent): void
  /** Called after the last attempt to reconnect has failed. */
  onLost(): void
}

export interface RunConnection {
  /** Connects first where the line is down. */
  send(frame: SocketMessage): void
  /** Whether the last attempt to reconnect has failed. */
  isLost(): boolean
  close(): void
}

/** The main window's line to one run. */
export function connectToRun(url: string, { onOpen, onEvent, onLost }: RunListeners): RunConnection {
  const socket = openRunSocket(url, RECONNECTS, onEvent)
  const waiting: SocketMessage[] = []
  // The socket client sets this option when it gives up.
  const isLost = () => socket.OPTIONS.isDestory

  socket.bindOpen(() => {
    onOpen()
    for (const frame of waiting.splice(0)) socket.send(frame)
  })
  socket.bindClose(() => isLost() && onLost())

  return {
    send(frame) {
      if (socket.isConnect()) return void socket.send(frame)
      waiting.push(frame)
      if (socket.ws?.readyState !== WebSocket.CONNECTING) socket.create()
    },
    isLost,
    close: () => socket.destroy(),
  }
}
