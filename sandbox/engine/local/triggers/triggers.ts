import type { Row } from '../../base/table'
import type { Engine } from '../../state/engine'
import type { Task } from '../../state/rows/task'
import { FileTriggers } from './file-triggers'
import type { TaskQueue } from './task-queue'
import { TimeTriggers } from './time-triggers'

/** All that starts tasks by itself. */
export class Triggers {
  readonly time: TimeTriggers
  readonly file: FileTriggers
  /** Nothing starts before the client has said that somebody is signed in. */
  isAwake = false

  constructor(engine: Engine, taskQueue: TaskQueue) {
    this.time = new TimeTriggers(engine, taskQueue)
    this.file = new FileTriggers(engine, taskQueue)
  }

  /** To be called every second. */
  tick(): void {
    if (!this.isAwake) return
    this.time.tick()
    this.file.tick()
  }

  /** Stops the start that is being counted down. */
  cancel(task: Row<Task>): void {
    const triggers = task.taskType === 'file' ? this.file : this.time
    triggers.cancel(task)
  }
}
