import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { WebSocket } from 'ws'
import type { SchedulerEvent } from '../../../../common/engine-events'
import type { RunEventData } from '../../../../common/run-protocol'
import { createRunFinishedMessage, createRunMessage } from './run-messages'

const REFRESH_MS = 100

/**
 * Whether the user has switched off the log window. The client only stores this setting in a file. The engine
 * reads it, because the engine asks the client to open the log window.
 */
export function isLogWindowHidden(workFolder: string): boolean {
  try {
    return (
      JSON.parse(readFileSync(join(workFolder, '.setting.json'), 'utf8')).commonSetting.hideLogWindow === true
    )
  } catch {
    return false
  }
}

export function createLogWindowEvent(socketAddress: string, title: string): SchedulerEvent {
  const place = { pos: 'right_bottom', width: 360, height: 128, top: 'true' } as const
  return {
    type: 'sub_window',
    msg: { action: 'open', name: 'logwin', params: { ws: socketAddress, title }, ...place },
  }
}

/**
 * Sends the log of a run to the floating log window. This window can display only two lines, so only the
 * latest two lines are sent, however fast the robot is.
 */
export class LogWindowConnection {
  private readonly sockets = new Set<WebSocket>()
  private line = 0
  private latest: RunEventData[] = []
  private unsent = 0
  private isOver = false
  private timer?: NodeJS.Timeout

  constructor(
    private readonly title: string,
    private readonly lineCount: number,
  ) {}

  connect(socket: WebSocket): void {
    if (this.isOver) return socket.send(createRunFinishedMessage())
    this.sendUnsent()
    socket.send(
      createRunMessage({ log_type: 'flow', status: 'init', max_line: this.lineCount, msg_str: this.title }),
    )
    for (const data of this.latest) socket.send(createRunMessage(data))
    this.sockets.add(socket)
    socket.on('close', () => this.sockets.delete(socket))
  }

  /**
   * Shows a text in the log window, together with the progress of the run. The progress is `line`, the number
   * of the current line in the flow with which the run has started. Without `line`, the progress stays the
   * same, for example while a sub-flow is running.
   */
  show(text: string, level: RunEventData['log_level'], line = this.line): void {
    this.line = line
    this.latest = [
      ...this.latest.slice(-1),
      { log_type: 'flow', status: 'progress', log_level: level, msg_str: text, line },
    ]
    if (++this.unsent === 1) this.timer = setTimeout(() => this.sendUnsent(), REFRESH_MS)
  }

  end(): void {
    this.isOver = true
    clearTimeout(this.timer)
    for (const socket of this.sockets) socket.send(createRunFinishedMessage())
  }

  private sendUnsent(): void {
    const frames = this.unsent ? this.latest.slice(-this.unsent).map((data) => createRunMessage(data)) : []
    this.unsent = 0
    for (const socket of this.sockets) for (const text of frames) socket.send(text)
  }
}
