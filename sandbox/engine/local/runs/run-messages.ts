import { randomUUID } from 'node:crypto'
import { isJSON } from 'es-toolkit'
import type { WebSocket } from 'ws'
import type { RunEvent, RunEventData } from '../../../../common/run-protocol'
import { Arguments } from '../../http/arguments'

export function createRunMessage(data: RunEventData, envelope: Partial<RunEvent> = {}): string {
  return JSON.stringify({
    channel: 'flow',
    event_id: randomUUID(),
    event_time: Date.now() / 1000,
    ...envelope,
    data,
  })
}

/**
 * Creates the message after which a page stops following a run. It is sent if the run was stopped, has ended
 * long ago, or is unknown.
 */
export const createRunFinishedMessage = (): string =>
  createRunMessage({ log_type: 'flow', status: 'end' }, { channel: 'exit' })

export function listenForCommands(socket: WebSocket, listener: (command: Arguments) => void): void {
  socket.on('message', (message) => {
    const text = String(message)
    if (isJSON(text)) listener(new Arguments(JSON.parse(text)))
  })
}
