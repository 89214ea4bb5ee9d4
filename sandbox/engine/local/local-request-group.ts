import type { RequestGroup } from '../http/service'
import type { Engine } from '../state/engine'
import type { SandboxBrowser } from './picker/sandbox-browser'
import type { Executor } from './runs/executor'
import type { TaskQueue } from './triggers/task-queue'
import type { Triggers } from './triggers/triggers'

/**
 * The engine, including the parts that also work while no request is handled, such as triggers and running
 * robots.
 */
export interface LocalEngine extends Engine {
  browser: SandboxBrowser
  executor: Executor
  taskQueue: TaskQueue
  triggers: Triggers
}

export type LocalRequestGroup = RequestGroup<LocalEngine>
