import type { RequestGroup } from '../http/service'
import type { Engine } from '../state/engine'
import type { SandboxBrowser } from './picker/sandbox-browser'
import type { Executor } from './runs/executor'
import type { TaskQueue } from './triggers/task-queue'
import type { Triggers } from './triggers/triggers'

/**
 * Everything that request handlers can use, including the parts of the engine that run robots and start
 * scheduled tasks.
 */
export interface LocalEngine extends Engine {
  browser: SandboxBrowser
  executor: Executor
  taskQueue: TaskQueue
  triggers: Triggers
}

export type LocalRequestGroup = RequestGroup<LocalEngine>
