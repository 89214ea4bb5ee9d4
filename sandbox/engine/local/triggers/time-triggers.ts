import dayjs, { type Dayjs } from 'dayjs'
import type { Row } from '../../base/table'
import { TIME_FORMAT } from '../../base/time'
import type { Engine } from '../../state/engine'
import type { Task } from '../../state/rows/task'
import { findCurrentSession } from '../../state/session'
import { createCountDownEvent, createMissingCountDownError } from './count-down'
import { calculateNextStarts, readTaskSettings } from './schedule'
import type { TaskQueue } from './task-queue'

const COUNT_DOWN_SECONDS = 10

interface Start {
  /** The next start of the task. Missing if the schedule of the task has ended. */
  time?: Dayjs
  isAnnounced: boolean
}

/**
 * Starts scheduled tasks at their times. This only includes tasks of the workspace that the user is currently
 * using.
 */
export class TimeTriggers {
  /**
   * The next start of each task. If the user edits a task, it is stored as a new object, so its next start is
   * calculated again.
   */
  private starts = new WeakMap<Row<Task>, Start>()
  private workspaceId?: string

  constructor(
    private readonly engine: Engine,
    private readonly taskQueue: TaskQueue,
  ) {}

  /** Starts all tasks whose time has come. Has to be called every second. */
  tick(): void {
    const workspaceId = findCurrentSession(this.engine)?.workspaceId
    // After a switch to another workspace, calculate all starts again. So a task that should have started
    // while the user was using another workspace is not started later.
    if (workspaceId !== this.workspaceId) this.starts = new WeakMap()
    this.workspaceId = workspaceId
    if (!workspaceId) return
    const { tasks } = this.engine.state
    for (const task of tasks.where(({ taskType, enable }) => taskType === 'schedule' && enable === 1)) {
      this.check(task, this.starts.get(task) ?? this.plan(task, dayjs()))
    }
  }

  /** Cancels the start of a task during its countdown. Later starts are not affected. */
  cancel(task: Row<Task>): void {
    const start = this.starts.get(task)
    if (!start?.time || !start.isAnnounced) throw createMissingCountDownError()
    this.plan(task, start.time)
  }

  /** Returns the next times at which the task starts. The result contains at most `count` times. */
  next(task: Row<Task>, count: number): string[] {
    const schedule = readTaskSettings(this.engine.state, task)
    const planned = this.starts.get(task)?.time
    if (!planned?.isAfter(dayjs())) return calculateNextStarts(schedule, count)
    // Some schedules, such as "every hour", are counted from the previous start. So calculate the later times
    // from the next start, not from now.
    return [planned.format(TIME_FORMAT), ...calculateNextStarts(schedule, count, planned)].slice(0, count)
  }

  private check(task: Row<Task>, { time, isAnnounced }: Start): void {
    if (!time) return
    const secondsLeft = Math.ceil(time.diff(dayjs()) / 1000)
    if (secondsLeft <= 0) {
      this.plan(task, dayjs())
      this.taskQueue.startByTrigger(task)
    } else if (secondsLeft <= COUNT_DOWN_SECONDS && !isAnnounced) {
      this.starts.set(task, { time, isAnnounced: true })
      this.engine.emit(createCountDownEvent(task, secondsLeft))
    }
  }

  private plan(task: Row<Task>, after: Dayjs): Start {
    const start = { time: this.nextTime(task, after), isAnnounced: false }
    this.starts.set(task, start)
    return start
  }

  private nextTime(task: Row<Task>, after: Dayjs): Dayjs | undefined {
    try {
      const [next] = calculateNextStarts(readTaskSettings(this.engine.state, task), 1, after)
      return next ? dayjs(next) : undefined
    } catch (error) {
      console.error(`The schedule of "${task.name}" cannot be read. ${error}`)
    }
  }
}
