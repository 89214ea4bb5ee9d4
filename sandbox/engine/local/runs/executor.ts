import { setTimeout as sleep } from 'node:timers/promises'
import type { SchedulerEvent } from '../../../../common/engine-events'
import { Failure } from '../../base/failure'
import { type Language, t } from '../../base/language'
import type { SandboxBrowser } from '../picker/sandbox-browser'
import { isLogWindowHidden, createLogWindowEvent } from './log-window'
import { Run, type RunOrder } from './run'

const NEWS_DELAY_MS = 2000

/** Runs robots, one at a time. */
export class Executor {
  /** The current run, or the last run if no robot is running. */
  run?: Run
  isBusy = false
  /**
   * Whether the client is in scheduling mode, in which it only runs tasks that the remote server sends. In
   * this mode, the engine reports to the client whether a robot is running.
   */
  isSchedulingMode = false
  /** Port of the engine's local server. Missing until this server has started. */
  port?: number
  /**
   * The user's language, as the client has sent it last. Runs that were started by a trigger use this
   * language too.
   */
  language: Language = 'zh-CN'
  /** Resolves when the next run may start. */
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

  /**
   * Creates a run and its run record, but doesn't start the robot yet. To start it, call `play` afterwards.
   * Throws a Failure if the robot can't be run.
   */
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

  /**
   * Calls `work`, which runs one or more robots. Until `work` has finished, no other robots can be started.
   */
  start(work: () => Promise<unknown>): void {
    this.refuseWhileBusy()
    this.isBusy = true
    const previousRun = this.run
    this.done = this.finish(work)
    void this.done.then(() => this.announceEnd(this.run === previousRun ? undefined : this.run))
  }

  play(run: Run): ReturnType<Run['play']> {
    this.run = run
    // The log window isn't opened for debug runs, because the user follows them in the editor.
    if (this.port && !run.order.isDebug && !isLogWindowHidden(this.workFolder)) {
      this.emit(createLogWindowEvent(`${this.addressOf(run)}/log`, run.order.robot.name))
    }
    return run.play()
  }

  private async finish(work: () => Promise<unknown>): Promise<void> {
    this.tellTerminal('busy')
    try {
      await work()
    } catch (error) {
      // Log the error instead of throwing it, because the next run must be able to start in any case.
      console.error('A run has broken off.', error)
    }
    this.isBusy = false
    this.tellTerminal('idle')
  }

  private async announceEnd(run?: Run): Promise<void> {
    // The real engine reports the end of a run late, and doesn't say which run has ended, although the next
    // run may already have started. Do the same here, to test whether the client can handle this.
    if (run && !run.order.taskRecordId) {
      await run.page.waitUntilLeft()
      await sleep(NEWS_DELAY_MS)
    }
    if (run) {
      this.emit({ type: 'executor_end', msg: {} })
      this.emit({ type: 'log_report', msg: { log_path: run.log.file, data_table_path: run.dataTablePath } })
    }
    for (const listener of this.freeListeners) listener()
  }

  private tellTerminal(type: 'busy' | 'idle'): void {
    if (this.isSchedulingMode) this.emit({ type: 'terminal_status', msg: { type } })
  }
}
