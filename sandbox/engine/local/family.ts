import type { RequestFamily } from '../http/service'
import type { Engine } from '../state/engine'
import type { SandboxBrowser } from './picker/sandbox-browser'
import type { Executor } from './runs/executor'
import type { FileTriggers } from './triggers/file-triggers'
import type { TaskQueue } from './triggers/task-queue'
import type { TimeTriggers } from './triggers/time-triggers'

/** The engine with what works on this machine also between requests. */
export interface LocalEngine extends Engine {
  browser: SandboxBrowser
  executor: Executor
  taskQueue: TaskQueue
  timeTriggers: TimeTriggers
  fileTriggers: FileTriggers
}

export type LocalFamily = RequestFamily<LocalEngine>
