import type { EngineEvent } from '../../common/engine-events'
import { Executor } from './executor'
import { addSamples } from './samples'
import type { Engine } from './service'
import { openState } from './state'
import { TaskQueue } from './task-queue'
import { closeLeftRecords } from './task-record'
import { TimeTriggers } from './time-triggers'

interface EngineOptions {
  workFolder: string
  isOffline: boolean
  emit: (event: EngineEvent) => void
}

export function openEngine(options: EngineOptions): Engine {
  const state = openState(options.workFolder)
  addSamples(state)
  closeLeftRecords(state)
  const executor = new Executor(options.emit)
  const taskQueue = new TaskQueue(state, executor)
  taskQueue.startNext()
  const engine = { ...options, state, executor, taskQueue }
  return { ...engine, timeTriggers: new TimeTriggers(engine) }
}
