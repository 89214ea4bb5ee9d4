import type { RunEvent } from '@common/run-protocol'
import { generateUuid } from '@/foundation/helpers/ids'
import { SocketClient, type SocketMessage } from '@/foundation/transport/socket'

const HEARTBEAT_PERIOD = 30_000

const isRunEvent = (frame: SocketMessage): frame is SocketMessage & RunEvent =>
  typeof frame.data === 'object' && frame.data !== null

/**
 * Removes all fields that are null. Fields of nested objects stay, because a variable of the robot can have
 * the value null. The function modifies `data` instead of copying it, because a run can send 50,000 messages.
 */
function removeTopLevelNullFields(data: object): void {
  for (const name in data) if (Reflect.get(data, name) === null) Reflect.deleteProperty(data, name)
}

export const isLastEvent = ({ channel, data }: RunEvent) =>
  channel === 'exit' || data.status === 'task_end' || data.status === 'task_error'

/** Adds a new id and the current time to a message for a running robot. */
export const withIdAndTime = <Message extends object>(message: Message) => ({
  ...message,
  event_id: generateUuid(),
  event_time: Date.now(),
})

/**
 * Opens the WebSocket on which the engine reports the events of a run. Throws an error if `url` isn't a valid
 * address.
 */
export function openRunSocket(
  url: string,
  maxReconnects: number,
  onEvent: (event: RunEvent) => void,
): SocketClient {
  const socket = new SocketClient('', {
    url,
    reconnectCount: maxReconnects,
    isHeart: true,
    heartTime: HEARTBEAT_PERIOD,
  })
  socket.bindFrame((frame) => {
    if (!isRunEvent(frame)) return
    removeTopLevelNullFields(frame.data)
    onEvent(frame)
  })
  return socket
}
