import type { RequestFamily } from '../http/service'
import type { Engine } from '../state/engine'
import type { Executor } from './runs/executor'
import type { TaskQueue } from './triggers/task-queue'
import type { TimeTriggers } from './triggers/time-triggers'

/** The engine with what works on this machine also between requests. */
export interface LocalEngine extends Engine {
  executor: Executor
  taskQueue: TaskQueue
  timeTriggers: TimeTriggers
}

export type LocalFamily = RequestFamily<LocalEngine>
