import { setTimeout as sleep } from 'node:timers/promises'
import type { SchedulerEvent } from '../../../../common/engine-events'
import { Failure } from '../../base/failure'
import { type Language, t } from '../../base/language'
import type { SandboxBrowser } from '../picker/sandbox-browser'
import { isLogWindowHidden, openLogWindow } from './log-window'
import { Run, type RunOrder } from './run'

const NEWS_DELAY_MS = 2000

/** Runs robots, one at a time. */
export class Executor {
  /** The run under way, or else the last one. */
  run?: Run
  isBusy = false
  /** While the machine takes its work from the console, the tray shows whether it has any. */
  isTerminal = false
  /** That of the server, once it listens. */
  port?: number
  /** The language in which the client has spoken last, for the runs that it does not start. */
  language: Language = 'zh-CN'
  /** Settles when the next run may start. */
  done = Promise.resolve()
  private readonly freeListeners: (() => void)[] = []
  private readonly tableListeners: ((robotId: string) => void)[] = []

  constructor(
    private readonly emit: (event: SchedulerEvent) => void,
    private readonly workFolder: string,
    private readonly browser: SandboxBrowser,
  ) {}

  onFree(listener: () => void): void {
    this.freeListeners.push(listener)
  }

  onTableSaved(listener: (robotId: string) => void): void {
    this.tableListeners.push(listener)
  }

  addressOf(run: Run): string {
    return `ws://127.0.0.1:${this.port}/scheduler/executor/run/${run.id}`
  }

  /** Fails where the robot can't even begin; else its record is open, and it is to be played. */
  prepare(order: RunOrder): Run {
    const run: Run = new Run(order, this.browser, {
      tableSaved: () => this.tableListeners.forEach((listener) => listener(order.robot.id)),
      callPage: (name) => {
        const params = { run_socket: this.addressOf(run), project_id: order.robot.id }
        this.emit({ type: 'sub_window', msg: { action: 'open', name, params } })
      },
    })
    return run
  }

  refuseWhileBusy(): void {
    if (this.isBusy) throw new Failure(t('已有应用正在运行', 'Another robot is running'))
  }

  /** The work plays one robot or several; nothing else starts before it is done. */
  start(work: () => Promise<unknown>): void {
    this.refuseWhileBusy()
    this.isBusy = true
    const before = this.run
    this.done = this.finish(work)
    void this.done.then(() => this.announceEnd(this.run === before ? undefined : this.run))
  }

  play(run: Run): ReturnType<Run['play']> {
    this.run = run
    // A debug run is watched in the editor.
    if (this.port && !run.order.isDebug && !isLogWindowHidden(this.workFolder)) {
      this.emit(openLogWindow(`${this.addressOf(run)}/log`, run.order.robot.name))
    }
    return run.play()
  }

  private async finish(work: () => Promise<unknown>): Promise<void> {
    this.tellTerminal('busy')
    try {
      await work()
    } catch (error) {
      // Whatever has gone wrong, the next run may start.
      console.error('A run has broken off.', error)
    }
    this.isBusy = false
    this.tellTerminal('idle')
  }

  private async announceEnd(run?: Run): Promise<void> {
    // An engine takes its time for this news, which names no run: the next one may be under way by then.
    if (run && !run.order.taskRecordId) {
      await run.page.left()
      await sleep(NEWS_DELAY_MS)
    }
    if (run) {
      this.emit({ type: 'executor_end', msg: {} })
      this.emit({ type: 'log_report', msg: { log_path: run.log.file, data_table_path: run.dataTablePath } })
    }
    for (const listener of this.freeListeners) listener()
  }

  private tellTerminal(type: 'busy' | 'idle'): void {
    if (this.isTerminal) this.emit({ type: 'terminal_status', msg: { type } })
  }
}
