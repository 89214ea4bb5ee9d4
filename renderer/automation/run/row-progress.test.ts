import { expect, test } from 'vitest'
import { getRowProgress, noProgress, reduceRowProgress, type ProgressEvent } from './row-progress'

type Step = Omit<ProgressEvent, 'recordId'>

const begun: Step = { logType: 'flow', status: 'task_start' }
const atom: Step = { logType: 'code', status: 'start', atomic: ' Print ', process: 'Main' }
const result: Step = { logType: 'code', status: 'res' }

test.each<[string, Step[], object | undefined]>([
  ['a run that begins is preparing', [begun], { phase: 'preparing', stepName: '' }],
  ['an atom runs without a beginning', [atom], { phase: 'running', stepName: 'Print', elapsed: 0 }],
  ['an atom without a name stands for its process', [{ ...atom, atomic: '' }], { stepName: 'Main' }],
  ['a result counts from the start of its atom', [begun, atom, result, result], { elapsed: 200 }],
  ['the next atom counts anew', [atom, result, atom], { elapsed: 0 }],
  ['a result without an atom', [result], undefined],
  ['the end removes the row', [atom, { status: 'task_error' }], undefined],
])('%s', (_name, steps, row) => {
  const { rows } = steps.reduce(
    (state, step, index) => reduceRowProgress(state, { ...step, recordId: ' 7 ' }, index * 100),
    noProgress,
  )
  expect(getRowProgress(rows, 7)).toEqual(row && expect.objectContaining(row))
})
