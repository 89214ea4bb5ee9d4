import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { Flow } from './flow'

const ATOM_MS = 20

interface Report {
  log_type: 'flow' | 'code'
  log_level?: 'info'
  status: string
  msg_str?: string
  [detail: string]: unknown
}

function frame(channel: 'flow' | 'exit', data: Report): string {
  return JSON.stringify({ channel, event_id: randomUUID(), event_time: Date.now() / 1000, data })
}

/** Tells whoever follows a run that is over, or that this engine never knew. */
export const exitFrame = () => frame('exit', { log_type: 'flow', status: 'end' })

/** The reports of lines `first` to `last`, counted from 1. */
function* reportsOf({ processId, name, atoms }: Flow, first: number, last: number): Generator<Report> {
  yield { log_type: 'flow', log_level: 'info', status: 'task_start', msg_str: name }
  yield { log_type: 'flow', status: 'init', max_line: atoms.length }
  for (const [index, { id, alias, disabled }] of atoms.entries()) {
    const line = index + 1
    if (line < first || line > last) continue
    const place = { line, line_id: id, process: name, process_id: processId, atomic: alias }
    yield { log_type: 'code', status: 'start', ...place }
    yield { log_type: 'code', log_level: 'info', status: disabled ? 'skip' : 'res', msg_str: alias, ...place }
  }
  yield { log_type: 'flow', log_level: 'info', status: 'task_end', msg_str: name }
}

/** A robot at work. Whoever follows it gets what nobody has got yet, then all that comes. */
export class Run {
  readonly id = randomUUID()
  isRunning = true
  isStopped = false
  private undelivered: string[] = []
  private readonly followers = new Set<WebSocket>()

  constructor(
    readonly robotId: string,
    private readonly flow: Flow,
    private readonly firstLine = 1,
    private readonly lastLine = flow.atoms.length,
  ) {}

  async play(): Promise<void> {
    for (const report of reportsOf(this.flow, this.firstLine, this.lastLine)) {
      if (this.isStopped) break
      this.tell(frame('flow', report))
      await sleep(ATOM_MS)
    }
    if (this.isStopped) this.tell(exitFrame())
    this.isRunning = false
  }

  stop(): void {
    this.isStopped = true
  }

  follow(socket: WebSocket): void {
    const missed = this.isRunning || this.undelivered.length ? this.undelivered : [exitFrame()]
    this.undelivered = []
    for (const text of missed) socket.send(text)
    this.followers.add(socket)
    socket.on('close', () => this.followers.delete(socket))
  }

  private tell(text: string): void {
    if (!this.followers.size) this.undelivered.push(text)
    for (const follower of this.followers) follower.send(text)
  }
}
