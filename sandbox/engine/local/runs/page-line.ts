import { EventEmitter, once } from 'node:events'
import type { WebSocket } from 'ws'

const MOST_UNSENT_BYTES = 256 * 1024
/** In characters: about the lines that the page's log keeps. Beyond it the older half is dropped. */
const MOST_MISSED = 16_000_000
const LEAVE_MS = 3000
/**
 * Where Chromium stands in for Electron, every frame also passes through the shell's line to the browser. An
 * endless loop at full pace would choke that, and with it every window, so after a burst the pace is kept.
 */
const MS_A_FRAME = 2
const BURST_MS = 4000

/** The way to the page that has started a run. What it misses while it is not connected, it gets when it comes. */
export class PageLine {
  private readonly sockets = new Set<WebSocket>()
  private readonly events = new EventEmitter()
  private missed: string[] = []
  private missedLength = 0
  hasLeft = false
  private dueAt = 0
  private lastSeen = Date.now()

  get isConnected(): boolean {
    return this.sockets.size > 0
  }

  get absentMs(): number {
    return this.isConnected ? 0 : Date.now() - this.lastSeen
  }

  /** The robot waits for a slow page, or its frames would pile up here. */
  get isBehind(): boolean {
    return [...this.sockets].some(({ bufferedAmount }) => bufferedAmount > MOST_UNSENT_BYTES)
  }

  get isTooFast(): boolean {
    return this.dueAt > performance.now() + BURST_MS
  }

  /** A page that is called for only now has not been absent so far. */
  expect(): void {
    this.lastSeen = Date.now()
  }

  /** Says whether there was anything to catch up on. */
  connect(socket: WebSocket): boolean {
    const { missed } = this
    this.missed = []
    this.missedLength = 0
    for (const text of missed) socket.send(text)
    this.sockets.add(socket)
    socket.on('close', () => {
      this.sockets.delete(socket)
      this.hasLeft = true
      this.lastSeen = Date.now()
      if (!this.isConnected) this.events.emit('left')
    })
    return missed.length > 0
  }

  send(text: string): void {
    for (const socket of this.sockets) socket.send(text)
    if (this.isConnected) {
      this.dueAt = Math.max(this.dueAt, performance.now()) + MS_A_FRAME
      return
    }
    this.missed.push(text)
    this.missedLength += text.length
    if (this.missedLength < MOST_MISSED) return
    for (const dropped of this.missed.splice(0, this.missed.length / 2)) this.missedLength -= dropped.length
  }

  /** For a frame that the next one makes stale: a busy line is kept for those that are logged. */
  sendIfCalm(text: string): void {
    if (this.dueAt < performance.now() + BURST_MS / 2) this.send(text)
  }

  /** A page leaves once it has read the end of the run; one that doesn't is not waited for long. */
  async left(): Promise<void> {
    if (this.hasLeft && !this.isConnected) return
    await once(this.events, 'left', { signal: AbortSignal.timeout(LEAVE_MS) }).catch(() => undefined)
  }
}
