import type { Row } from '../../base/table'
import type { Engine } from '../../state/engine'
import type { Task } from '../../state/rows/task'
import { FileTriggers } from './file-triggers'
import type { TaskQueue } from './task-queue'
import { TimeTriggers } from './time-triggers'

/** Starts tasks automatically: at scheduled times, or when files change. */
export class Triggers {
  readonly time: TimeTriggers
  readonly file: FileTriggers
  /** Whether a user is signed in, as reported by the client. Tasks are only started while this is true. */
  isAwake = false

  constructor(engine: Engine, taskQueue: TaskQueue) {
    this.time = new TimeTriggers(engine, taskQueue)
    this.file = new FileTriggers(engine, taskQueue)
  }

  /** Starts the tasks whose time has come, or whose files have changed. Has to be called every second. */
  tick(): void {
    if (!this.isAwake) return
    this.time.tick()
    this.file.tick()
  }

  /** Cancels the start of a task during its countdown. */
  cancel(task: Row<Task>): void {
    const triggers = task.taskType === 'file' ? this.file : this.time
    triggers.cancel(task)
  }
}
