import { EventEmitter, once } from 'node:events'
import type { WebSocket } from 'ws'

const MOST_UNSENT_BYTES = 256 * 1024
/**
 * While the page that has started a run is not connected, the messages for this page are kept. This is their
 * maximum total length in characters. If there are more, the older half is deleted.
 */
const MOST_MISSED = 16_000_000
const LEAVE_MS = 3000
/**
 * If Chromium replaces Electron in the sandbox, a robot in an endless loop could send so many messages that
 * no window reacts any more. So a robot can send messages at full speed for a short time only. Then it has to
 * wait for this time after each message.
 */
const MS_A_FRAME = 2
const BURST_MS = 4000

/**
 * Sends the messages of a run to the page that has started this run. While the page is not connected, the
 * messages are kept.
 */
export class PageConnection {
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

  /**
   * Whether the page that has started the run receives the messages too slowly. The robot then has to wait,
   * because the unsent messages would fill the memory.
   */
  get isPageTooSlow(): boolean {
    return [...this.sockets].some(({ bufferedAmount }) => bufferedAmount > MOST_UNSENT_BYTES)
  }

  get isTooFast(): boolean {
    return this.dueAt > performance.now() + BURST_MS
  }

  /**
   * Has to be called after a page was asked to connect. If the page doesn't connect within a time limit, the
   * run is stopped. The time is counted from this call.
   */
  startWaiting(): void {
    this.lastSeen = Date.now()
  }

  /**
   * Connects a page to the run, and sends the messages that were kept for this page. Returns whether there
   * were any.
   */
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

  /**
   * Sends a message that will soon be outdated, such as the current line. If the connection is busy, the
   * message is skipped, so that the messages for the log arrive earlier.
   */
  sendUnlessBusy(text: string): void {
    if (this.dueAt < performance.now() + BURST_MS / 2) this.send(text)
  }

  /**
   * Waits until the page that has started the run has disconnected. The page does this when it has received
   * the end of the run. Gives up after a few seconds.
   */
  async waitUntilLeft(): Promise<void> {
    if (this.hasLeft && !this.isConnected) return
    await once(this.events, 'left', { signal: AbortSignal.timeout(LEAVE_MS) }).catch(() => undefined)
  }
}
