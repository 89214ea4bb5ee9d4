import type { RequestFamily } from '../http/service'
import type { Engine } from '../state/engine'
import type { SandboxBrowser } from './picker/sandbox-browser'
import type { Executor } from './runs/executor'
import type { TaskQueue } from './triggers/task-queue'
import type { Triggers } from './triggers/triggers'

/** The engine with what works on this machine also between requests. */
export interface LocalEngine extends Engine {
  browser: SandboxBrowser
  executor: Executor
  taskQueue: TaskQueue
  triggers: Triggers
}

export type LocalFamily = RequestFamily<LocalEngine>
