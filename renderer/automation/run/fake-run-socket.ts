import type { RunEvent, RunEventData } from '@common/run-protocol'

/** Replaces `WebSocket` in tests. A test calls `accept` and `sendToClient` to simulate the engine. */
export class FakeRunSocket {
  static readonly CONNECTING = 0
  static readonly OPEN = 1
  static all: FakeRunSocket[] = []

  static last(): FakeRunSocket {
    const socket = FakeRunSocket.all.at(-1)
    if (!socket) throw new Error('No socket has been opened')
    return socket
  }

  readyState = FakeRunSocket.CONNECTING
  /** All messages that the client has sent, except for heartbeats. */
  readonly sent: Record<string, unknown>[] = []
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void

  constructor() {
    FakeRunSocket.all.push(this)
  }

  accept(): this {
    this.readyState = FakeRunSocket.OPEN
    this.onopen?.()
    return this
  }

  sendToClient(data: RunEventData, frame?: Partial<RunEvent>): void {
    this.onmessage?.({ data: JSON.stringify({ channel: 'flow', event_time: 1, ...frame, data }) })
  }

  send(text: string): void {
    const frame = JSON.parse(text)
    if (frame.channel !== 'ping') this.sent.push(frame)
  }

  close(): void {
    this.readyState = 3
    this.onclose?.()
  }
}
