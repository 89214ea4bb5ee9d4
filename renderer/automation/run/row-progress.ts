import { omit } from 'es-toolkit'

/** The step at which a running robot stands. */
interface RowProgress {
  recordId: string
  stepName: string
  /** Milliseconds that the last atom took; 0 while one runs. */
  elapsed: number
  phase: 'preparing' | 'running'
}

interface ProgressState {
  rows: Readonly<Record<string, RowProgress>>
  stepStartedAt: Readonly<Record<string, number>>
}

type RecordKey = string | number | null | undefined

export interface ProgressEvent {
  recordId: RecordKey
  logType?: string
  status?: string
  atomic?: string
  process?: string
}

export const noProgress: ProgressState = { rows: {}, stepStartedAt: {} }

const keyOf = (recordId: RecordKey) => String(recordId ?? '').trim()

export const getRowProgress = (rows: ProgressState['rows'] | undefined, recordId: RecordKey) =>
  keyOf(recordId) ? rows?.[keyOf(recordId)] : undefined

/** Answers the same state where the event changes nothing. */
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
