import type { RunEvent } from '@common/run-protocol'
import { generateUuid } from '@/foundation/helpers/ids'
import { SocketClient, type SocketMessage } from '@/foundation/transport/socket'

const HEARTBEAT_PERIOD = 30_000

const isRunEvent = (frame: SocketMessage): frame is SocketMessage & RunEvent =>
  typeof frame.data === 'object' && frame.data !== null

/** What lies deeper, such as the values of variables, may be null. Of 50,000 frames a copy of each would be felt. */
function dropOwnNulls(data: object): void {
  for (const name in data) if (Reflect.get(data, name) === null) Reflect.deleteProperty(data, name)
}

export const isLastEvent = ({ channel, data }: RunEvent) =>
  channel === 'exit' || data.status === 'task_end' || data.status === 'task_error'

/** Gives a frame of the client its own id and time. */
export const stamped = <Frame extends object>(frame: Frame) => ({
  ...frame,
  event_id: generateUuid(),
  event_time: Date.now(),
})

/** Connects to the socket on which the engine tells about a run; throws where that is no address. */
export function openRunSocket(
  url: string,
  reconnectCount: number,
  onEvent: (event: RunEvent) => void,
): SocketClient {
  const socket = new SocketClient('', { url, reconnectCount, isHeart: true, heartTime: HEARTBEAT_PERIOD })
  socket.bindFrame((frame) => {
    if (!isRunEvent(frame)) return
    dropOwnNulls(frame.data)
    onEvent(frame)
  })
  return socket
}
