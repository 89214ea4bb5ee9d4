import dayjs from 'dayjs'
import { Failure } from '../../base/failure'
import { t, type Bilingual } from '../../base/language'
import type { Row } from '../../base/table'
import { currentTime, TIME_FORMAT } from '../../base/time'
import type { Task } from '../../state/rows/task'
import type { TaskQueueConfig, WaitingRun } from '../../state/rows/task-queue'
import type { State } from '../../state/state'
import type { Executor } from '../runs/executor'
import { closeTaskRecord, openTaskRecord } from './task-record'
import { runTask } from './task-run'

const CONFIG_ID = 'current'
const DEFAULT_CONFIG: TaskQueueConfig = { max_length: 500, max_wait_minutes: 0, deduplicate: false }

/**
 * Starts tasks. If another robot is running, a task can wait in a queue. There is only one queue for all
 * workspaces.
 */
export class TaskQueue {
  constructor(
    private readonly state: State,
    private readonly executor: Executor,
  ) {
    executor.onFree(() => this.startNext())
  }

  get config(): TaskQueueConfig {
    const { queueConfigs } = this.state
    return queueConfigs.has(CONFIG_ID) ? queueConfigs.get(CONFIG_ID) : DEFAULT_CONFIG
  }

  set config(config: TaskQueueConfig) {
    this.state.queueConfigs.put({ ...config, id: CONFIG_ID })
  }

  /**
   * Returns the tasks that wait in the queue, beginning with the one that has waited longest. Tasks that have
   * waited too long are removed from the queue first.
   */
  waiting(): Row<WaitingRun>[] {
    const { waitingRuns } = this.state
    const now = currentTime()
    waitingRuns.removeWhere((run) => {
      const end = this.expireTimeOf(run)
      return end !== '' && end <= now
    })
    return waitingRuns.all()
  }

  /**
   * Returns the time at which a waiting task is removed from the queue. Returns an empty string if there is
   * no time limit.
   */
  expireTimeOf({ enqueueTime }: WaitingRun): string {
    const minutes = this.config.max_wait_minutes
    return minutes ? dayjs(enqueueTime).add(minutes, 'minute').format(TIME_FORMAT) : ''
  }

  start(task: Row<Task>): void {
    const waiting = this.waiting()
    if (!this.executor.isBusy && !waiting.length) return this.run(task)
    if (!task.queueEnable) {
      this.refuse(task, t('已有应用正在运行', 'Another robot is running'))
    }
    if (this.config.deduplicate && this.isPending(task.id)) {
      throw new Failure(t('该任务尚未执行完', 'This task has not finished yet'))
    }
    if (waiting.length >= this.config.max_length) {
      this.refuse(task, t('任务队列已满', 'The task queue is full'))
    }
    this.state.waitingRuns.add({ taskId: task.id, enqueueTime: currentTime() })
  }

  /**
   * Starts a task because of its trigger, for example at a scheduled time. No user waits for a response, so
   * errors are only logged.
   */
  startByTrigger(task: Row<Task>): void {
    try {
      this.start(task)
    } catch (error) {
      console.error(`"${task.name}" has not started. ${error}`)
    }
  }

  startNext(): void {
    const [next] = this.waiting()
    if (!next || this.executor.isBusy) return
    this.state.waitingRuns.remove(next.id)
    this.run(this.state.tasks.get(next.taskId))
  }

  private run(task: Row<Task>): void {
    this.executor.start(() => runTask(this.state, this.executor, task))
  }

  private isPending(id: string): boolean {
    const { taskRecords, waitingRuns } = this.state
    return (
      waitingRuns.all().some(({ taskId }) => taskId === id) ||
      taskRecords.all().some((run) => run.taskId === id && run.taskExecuteStatus === 'executing')
    )
  }

  private refuse(task: Row<Task>, reason: Bilingual): never {
    closeTaskRecord(this.state, openTaskRecord(this.state, task).id, 'start_error')
    throw new Failure(reason)
  }
}
