/*
 * Replays short event lists of one robot through the reducer and compares the remaining row with
 * the expected fields. Each list starts from `noProgress`, so a case shows the whole history
 * behind its row.
 */
import { expect, test } from 'vitest'
import { getRowProgress, noProgress, reduceRowProgress, type ProgressEvent } from './row-progress'

type Step = Omit<ProgressEvent, 'recordId'>

const runStart: Step = { logType: 'flow', status: 'task_start' }
const actionStart: Step = { logType: 'code', status: 'start', atomic: ' Print ', process: 'Main' }
const actionEnd: Step = { logType: 'code', status: 'res' }

test.each<[string, Step[], object | undefined]>([
  ['a new run is in the phase "preparing"', [runStart], { phase: 'preparing', stepName: '' }],
  [
    'an action is displayed even if the start of the run was not reported',
    [actionStart],
    { phase: 'running', stepName: 'Print', elapsed: 0 },
  ],
  [
    'the name of the flow replaces a missing action name',
    [{ ...actionStart, atomic: '' }],
    { stepName: 'Main' },
  ],
  [
    'the duration is measured from the start of the action',
    [runStart, actionStart, actionEnd, actionEnd],
    { elapsed: 200 },
  ],
  ['the next action starts with the duration 0', [actionStart, actionEnd, actionStart], { elapsed: 0 }],
  ['a result without a started action is ignored', [actionEnd], undefined],
  ['the end of the run removes the progress', [actionStart, { status: 'task_error' }], undefined],
])('getRowProgress returns the current action of a run and its duration: %s', (_name, steps, row) => {
  // The index sets the time: an action that starts at 100 ms and reports its last result at 300 ms
  // has taken 200. The id has spaces here and is looked up as a number below, because both must
  // give the same key.
  const { rows } = steps.reduce(
    (state, step, index) => reduceRowProgress(state, { ...step, recordId: ' 7 ' }, index * 100),
    noProgress,
  )
  // If `row` is undefined, it stays undefined here, so the robot must have no row.
  expect(getRowProgress(rows, 7)).toEqual(row && expect.objectContaining(row))
})
