import type { RunEvent } from '@common/run-protocol'
import { generateUuid } from '@/foundation/helpers/ids'
import { SocketClient, type SocketMessage } from '@/foundation/transport/socket'

const HEARTBEAT_PERIOD = 30_000

const isRunEvent = (frame: SocketMessage): frame is SocketMessage & RunEvent =>
  typeof frame.data === 'object' && frame.data !== null

/**
 * Removes the fields that are null. Nested objects aren't changed, because a variable of the robot can have
 * the value null. The function changes the object itself: a run can send 50,000 messages, and copying each
 * would take too long.
 */
function removeNullFields(data: object): void {
  for (const name in data) if (Reflect.get(data, name) === null) Reflect.deleteProperty(data, name)
}

export const isLastEvent = ({ channel, data }: RunEvent) =>
  channel === 'exit' || data.status === 'task_end' || data.status === 'task_error'

/** Adds a new id and the current time to a message that the client sends to a run. */
export const withIdAndTime = <Frame extends object>(frame: Frame) => ({
  ...frame,
  event_id: generateUuid(),
  event_time: Date.now(),
})

/**
 * Connects to the WebSocket on which the engine reports a run. Throws an error if `url` isn't a valid
 * address.
 */
export function openRunSocket(
  url: string,
  reconnectCount: number,
  onEvent: (event: RunEvent) => void,
): SocketClient {
  const socket = new SocketClient('', { url, reconnectCount, isHeart: true, heartTime: HEARTBEAT_PERIOD })
  socket.bindFrame((frame) => {
    if (!isRunEvent(frame)) return
    removeNullFields(frame.data)
    onEvent(frame)
  })
  return socket
}
