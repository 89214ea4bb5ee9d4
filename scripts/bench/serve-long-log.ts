import { once } from 'node:events'
import { WebSocketServer } from 'ws'

export const createLogLine = (lineNumber: number): string => `第 ${lineNumber} 行`

/**
 * Starts a WebSocket server that imitates a run. The server sends the whole log at once to each client that
 * connects. Resolves to the address of the server.
 */
export async function serveLongLog(lineCount: number): Promise<string> {
  const frame = (data: object) => JSON.stringify({ channel: 'flow', event_time: Date.now() / 1000, data })
  const texts = Array.from({ length: lineCount }, (_, index) => {
    const data = { log_type: 'code', log_level: 'info', status: 'res', line: 1, line_id: 'atom' }
    return frame({ ...data, msg_str: createLogLine(index + 1) })
  })
  texts.push(frame({ log_type: 'flow', status: 'task_end' }))

  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  server.on('connection', (socket) => texts.forEach((text) => socket.send(text)))
  await once(server, 'listening')
  const address = server.address()
  if (!address || typeof address === 'string') throw new Error('The socket has no port.')
  return `ws://127.0.0.1:${address.port}`
}
