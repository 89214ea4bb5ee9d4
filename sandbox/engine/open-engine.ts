/*
 * Assembles the engine: it loads the state, ties it to the session's workspace, and connects
 * browser, executor, task queue and triggers. The order matters, as records left over in the state
 * are cancelled before the queue starts anything.
 */
import type { SchedulerEvent } from '../../common/engine-events'
import type { LocalEngine } from './local/local-request-group'
import { SandboxBrowser } from './local/picker/sandbox-browser'
import { Executor } from './local/runs/executor'
import { TaskQueue } from './local/triggers/task-queue'
import { cancelUnfinishedRecords } from './local/triggers/task-record'
import { Triggers } from './local/triggers/triggers'
import { openStateWithSamples } from './samples/samples'
import { requireSession } from './state/session'
import { limitToWorkspace } from './state/state'

interface EngineOptions {
  workFolder: string
  isOffline: boolean
  emit: (event: SchedulerEvent) => void
}

export function openEngine(options: EngineOptions): LocalEngine {
  const wholeState = openStateWithSamples(options.workFolder)
  cancelUnfinishedRecords(wholeState)
  const session = () => requireSession({ state: wholeState, isOffline: options.isOffline })
  // The workspace is handed over as a function that asks for the session, not as an id fixed while
  // opening.
  const state = limitToWorkspace(wholeState, () => session().workspaceId)
  const engine = { ...options, session, state, wholeState }

  const browser = new SandboxBrowser(options.workFolder)
  const executor = new Executor(options.emit, options.workFolder, browser)
  // Gets the whole state, so the queue is not narrowed to the workspace of the session.
  const taskQueue = new TaskQueue(wholeState, executor)
  taskQueue.startNext()
  return {
    ...engine,
    browser,
    executor,
    taskQueue,
    triggers: new Triggers(engine, taskQueue),
  }
}
