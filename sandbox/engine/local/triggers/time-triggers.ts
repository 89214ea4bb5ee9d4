import dayjs, { type Dayjs } from 'dayjs'
import { Failure } from '../../base/failure'
import type { Row } from '../../base/table'
import type { Engine } from '../../state/engine'
import type { Task } from '../../state/rows/task'
import { currentSession } from '../../state/session'
import { nextRuns, scheduleOf } from './schedule'
import type { TaskQueue } from './task-queue'

/** For so long the main window counts down, and its user can stop the start. */
const COUNT_DOWN_SECONDS = 10

interface Start {
  /** None when the schedule has come to its end. */
  time?: Dayjs
  isAnnounced: boolean
}

/** Starts the scheduled tasks of the session's workspace, each at its time. */
export class TimeTriggers {
  /** A task that is changed becomes another row, and is planned anew. */
  private starts = new WeakMap<Row<Task>, Start>()
  private workspaceId?: string

  constructor(
    private readonly engine: Engine,
    private readonly taskQueue: TaskQueue,
  ) {}

  /** To be called every second. */
  tick(): void {
    const workspaceId = currentSession(this.engine)?.workspaceId
    // What fell due while the user was elsewhere is not made up for.
    if (workspaceId !== this.workspaceId) this.starts = new WeakMap()
    this.workspaceId = workspaceId
    if (!workspaceId) return
    const { tasks } = this.engine.state
    for (const task of tasks.where(({ taskType, enable }) => taskType === 'schedule' && enable === 1)) {
      this.check(task, this.starts.get(task) ?? this.plan(task, dayjs()))
    }
  }

  /** Stops the start that is being counted down, and no later one. */
  cancel(task: Row<Task>): void {
    const start = this.starts.get(task)
    if (!start?.time || !start.isAnnounced) {
      throw new Failure({ 'zh-CN': '该任务没有待开始的运行', 'en-US': 'No start of this task is near' })
    }
    this.plan(task, start.time)
  }

  private check(task: Row<Task>, { time, isAnnounced }: Start): void {
    if (!time) return
    const secondsLeft = Math.ceil(time.diff(dayjs()) / 1000)
    if (secondsLeft <= 0) {
      this.plan(task, dayjs())
      this.start(task)
    } else if (secondsLeft <= COUNT_DOWN_SECONDS && !isAnnounced) {
      this.starts.set(task, { time, isAnnounced: true })
      const msg = { task_name: task.name, task_id: task.id, count_down: secondsLeft }
      this.engine.emit({ type: 'crontab', msg })
    }
  }

  private plan(task: Row<Task>, after: Dayjs): Start {
    const start = { time: this.nextTime(task, after), isAnnounced: false }
    this.starts.set(task, start)
    return start
  }

  private nextTime(task: Row<Task>, after: Dayjs): Dayjs | undefined {
    try {
      const [next] = nextRuns(scheduleOf(this.engine.state, task), 1, after)
      return next ? dayjs(next) : undefined
    } catch (error) {
      console.error(`The schedule of "${task.name}" cannot be read. ${error}`)
    }
  }

  private start(task: Row<Task>): void {
    try {
      this.taskQueue.start(task)
    } catch (error) {
      // Nobody has asked for this start, so nobody is waiting for the answer.
      console.error(`"${task.name}" has not started. ${error}`)
    }
  }
}
