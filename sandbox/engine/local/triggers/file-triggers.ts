import type { Row } from '../../base/table'
import type { Engine } from '../../state/engine'
import type { Task } from '../../state/rows/task'
import { findCurrentSession } from '../../state/session'
import { createCountDownEvent, createMissingCountDownError } from './count-down'
import { findChanges, matchesPattern, listFolder, type Listing } from './folder-changes'
import { readTaskSettings } from './schedule'
import type { TaskQueue } from './task-queue'

/**
 * Time between the change of a watched file and the start of the task. If files change again during this
 * time, for example because a large file is still being written, the task starts only once.
 */
const COUNT_DOWN_SECONDS = 5

interface Watch {
  listing?: Listing
  startTime?: number
  hasComplained?: boolean
}

/**
 * Starts tasks when a file changes in the folder that they watch. This only includes tasks of the workspace
 * that the user is currently using.
 */
export class FileTriggers {
  /**
   * What is known about the watched folder of each task. If the user edits a task, it is stored as a new
   * object, so its folder is read again from the beginning.
   */
  private watches = new Map<Row<Task>, Watch>()

  constructor(
    private readonly engine: Engine,
    private readonly taskQueue: TaskQueue,
  ) {}

  /**
   * Starts the tasks whose files have changed. Has to be called every second. If a file changes while the
   * user is using another workspace, the task is not started later.
   */
  tick(): void {
    const tasks = findCurrentSession(this.engine) ? this.engine.state.tasks.all() : []
    const watching = tasks.filter(({ taskType, enable }) => taskType === 'file' && enable === 1)
    this.watches = new Map(watching.map((task) => [task, this.watches.get(task) ?? {}]))
    for (const [task, watch] of this.watches) this.check(task, watch)
  }

  cancel(task: Row<Task>): void {
    const watch = this.watches.get(task)
    if (!watch?.startTime) throw createMissingCountDownError()
    watch.startTime = undefined
  }

  private check(task: Row<Task>, watch: Watch): void {
    if (this.hasChanged(task, watch) && !watch.startTime) {
      watch.startTime = Date.now() + COUNT_DOWN_SECONDS * 1000
      this.engine.emit(createCountDownEvent(task, COUNT_DOWN_SECONDS))
    }
    if (!watch.startTime || watch.startTime > Date.now()) return
    watch.startTime = undefined
    this.taskQueue.startByTrigger(task)
  }

  private hasChanged(task: Row<Task>, watch: Watch): boolean {
    try {
      const settings = readTaskSettings(this.engine.state, task)
      const before = watch.listing
      watch.listing = listFolder(settings.text('directory'), settings.isTrue('relative_sub_path'))
      const patterns = settings.textList('files_or_type')
      return findChanges(before ?? watch.listing, watch.listing).some(
        ({ event, paths }) =>
          settings.list('events').includes(event) &&
          paths.some((path) => patterns.some((pattern) => matchesPattern(path, pattern))),
      )
    } catch (error) {
      if (!watch.hasComplained) console.error(`The folder of "${task.name}" cannot be watched. ${error}`)
      watch.hasComplained = true
      return false
    }
  }
}
