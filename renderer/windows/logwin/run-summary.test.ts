import type { RunEventData } from '@common/run-protocol'
import { expect, test } from 'vitest'
import {
  formatElapsedTime,
  createEmptyRunSummary,
  calculateRunProgress,
  addEventToSummary,
} from './run-summary'

const init = (max_line?: number): RunEventData => ({ log_type: 'flow', status: 'init', max_line })
const at = (line: number, log_type = 'flow'): RunEventData => ({ log_type, line })

test.each<[string, RunEventData[], number]>([
  ['a loop does not move it back', [init(20), at(5), at(3)], 25],
  ['the lines of atoms do not count', [init(20), at(5, 'code')], 0],
  ['it loses its fraction', [init(3), at(2)], 66],
  ['it ends at the edge', [init(2), at(5)], 100],
  ['there is none without a length', [init(), at(5)], 0],
])('the progress: %s', (_name, events, percent) => {
  expect(
    calculateRunProgress(
      events.reduce((summary, event) => addEventToSummary(summary, event, 0), createEmptyRunSummary(0)),
    ),
  ).toBe(percent)
})

test.each([
  [3725_999, '01:02:05'],
  [360_000_000, '100:00:00'],
])('%i ms are %s', (time, text) => expect(formatElapsedTime(time)).toBe(text))
