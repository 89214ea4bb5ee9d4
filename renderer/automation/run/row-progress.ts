import { omit } from 'es-toolkit'

/** What a running robot is doing at the moment. The tables of run records display this. */
interface RowProgress {
  /** The id of the robot. In spite of its name, this isn't the id of a run record. */
  recordId: string
  stepName: string
  /** How long the last action has taken, in milliseconds. While an action is running, this is 0. */
  elapsed: number
  phase: 'preparing' | 'running'
}

interface ProgressState {
  rows: Readonly<Record<string, RowProgress>>
  stepStartedAt: Readonly<Record<string, number>>
}

type RobotId = string | number | null | undefined

export interface ProgressEvent {
  /** The id of the robot. In spite of its name, this isn't the id of a run record. */
  recordId: RobotId
  logType?: string
  status?: string
  atomic?: string
  process?: string
}

export const noProgress: ProgressState = { rows: {}, stepStartedAt: {} }

const keyOf = (robotId: RobotId) => String(robotId ?? '').trim()

export const getRowProgress = (rows: ProgressState['rows'] | undefined, robotId: RobotId) =>
  keyOf(robotId) ? rows?.[keyOf(robotId)] : undefined

/**
 * Updates the progress of a robot after an event of its run. Returns the new progress of all robots, or the
 * same object if nothing has changed.
 */
export function reduceRowProgress(state: ProgressState, event: ProgressEvent, time: number): ProgressState {
  const { logType, status } = event
  const key = keyOf(event.recordId)
  if (!key || !Number.isFinite(time)) return state
  const row = state.rows[key]
  const withRow = (next: RowProgress, startedAt: number) => ({
    rows: { ...state.rows, [key]: next },
    stepStartedAt: { ...state.stepStartedAt, [key]: startedAt },
  })

  if (status === 'task_end' || status === 'task_error') {
    return row ? { rows: omit(state.rows, [key]), stepStartedAt: omit(state.stepStartedAt, [key]) } : state
  }
  if (logType === 'flow' && status === 'task_start') {
    return withRow({ recordId: key, stepName: '', elapsed: 0, phase: 'preparing' }, time)
  }
  if (logType !== 'code') return state
  if (status === 'start') {
    const stepName = (event.atomic || event.process || '').trim()
    return withRow({ recordId: key, stepName, elapsed: 0, phase: 'running' }, time)
  }
  if (!row || (status !== 'res' && status !== 'error' && status !== 'skip')) return state
  const startedAt = state.stepStartedAt[key] ?? time
  return withRow({ ...row, elapsed: Math.max(0, time - startedAt) }, startedAt)
}
