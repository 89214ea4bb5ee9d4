import { setTimeout as sleep } from 'node:timers/promises'
import type { SchedulerEvent } from '../../../../common/engine-events'
import { Failure } from '../../base/failure'
import type { Run } from './run'

/** The last report has to reach its page before the end of the run makes that page leave the socket. */
const LAST_REPORT_MS = 300

/** Runs robots, one at a time. */
export class Executor {
  /** The run under way, or else the last one. */
  run?: Run
  isBusy = false
  /** While the machine takes its work from the console, the tray shows whether it has any. */
  isTerminal = false
  private readonly freeListeners: (() => void)[] = []

  constructor(private readonly emit: (event: SchedulerEvent) => void) {}

  onFree(listener: () => void): void {
    this.freeListeners.push(listener)
  }

  /** The work plays one robot or several; nothing else starts before it is done. */
  start(work: () => Promise<void>): void {
    if (this.isBusy) throw new Failure({ 'zh-CN': '已有应用正在运行', 'en-US': 'Another robot is running' })
    this.isBusy = true
    void this.finish(work)
  }

  async play(run: Run): Promise<void> {
    this.run = run
    await run.play()
  }

  private async finish(work: () => Promise<void>): Promise<void> {
    this.tellTerminal('busy')
    try {
      await work()
    } catch (error) {
      // Whatever has gone wrong, the next run may start.
      console.error('A run has broken off.', error)
    }
    this.isBusy = false
    this.tellTerminal('idle')
    const { run } = this
    await sleep(LAST_REPORT_MS)
    // Told during the next run, this end would pass for the end of that one.
    if (this.run !== run) return
    this.emit({ type: 'executor_end', msg: {} })
    for (const listener of this.freeListeners) listener()
  }

  private tellTerminal(type: 'busy' | 'idle'): void {
    if (this.isTerminal) this.emit({ type: 'terminal_status', msg: { type } })
  }
}
