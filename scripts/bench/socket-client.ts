import type { WebSocket } from 'ws'
import { Run } from '../../sandbox/engine/local/runs/run.ts'
import type { Benchmark } from './row.ts'
import { runningClient } from './client.ts'
import { openServices } from './services.ts'

const FRAMES = 10_000

/** Has its whole log ready for whoever follows it. */
class LoggedRun extends Run {
  override follow(socket: WebSocket): void {
    for (let line = 1; line <= FRAMES; line++) {
      const data = { log_type: 'code', log_level: 'info', status: 'res', msg_str: `第 ${line} 行`, line }
      socket.send(
        JSON.stringify({ channel: 'flow', event_id: String(line), event_time: Date.now() / 1000, data }),
      )
    }
  }
}

async function startRun(): Promise<{ url: string; frames: number }> {
  const { engine, port } = await runningClient()
  const run = new LoggedRun('', { processId: '', name: '', atoms: [] })
  engine.executor.run = run
  return { url: `ws://127.0.0.1:${port}/scheduler/executor/run/${run.id}`, frames: FRAMES }
}

export const socketClient: Benchmark = {
  name: '10,000 frames through the socket client / a bare WebSocket',
  limit: 1.3,
  measure: async () =>
    (await openServices()).evaluate((run) => window.measurements.socketClient(run), await startRun()),
  baseline: async () =>
    (await openServices()).evaluate((run) => window.measurements.webSocket(run), await startRun()),
}
