import type { SchedulerEvent } from '../../common/engine-events'
import type { LocalEngine } from './local/family'
import { Executor } from './local/runs/executor'
import { TaskQueue } from './local/triggers/task-queue'
import { closeLeftRecords } from './local/triggers/task-record'
import { TimeTriggers } from './local/triggers/time-triggers'
import { openStateWithSamples } from './samples/samples'
import { requireSession } from './state/session'
import { withinWorkspace } from './state/state'

interface EngineOptions {
  workFolder: string
  isOffline: boolean
  emit: (event: SchedulerEvent) => void
}

export function openEngine(options: EngineOptions): LocalEngine {
  const wholeState = openStateWithSamples(options.workFolder)
  closeLeftRecords(wholeState)
  const session = () => requireSession({ state: wholeState, isOffline: options.isOffline })
  const state = withinWorkspace(wholeState, () => session().workspaceId)
  const engine = { ...options, session, state, wholeState }

  const executor = new Executor(options.emit)
  const taskQueue = new TaskQueue(wholeState, executor)
  taskQueue.startNext()
  return { ...engine, executor, taskQueue, timeTriggers: new TimeTriggers(engine, taskQueue) }
}
