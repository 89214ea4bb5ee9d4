/*
 * Checks the pure functions behind the log window by feeding them made-up run events and fixed
 * durations.
 */
import type { RunEventData } from '@common/run-protocol'
import { expect, test } from 'vitest'
import {
  formatElapsedTime,
  createEmptyRunSummary,
  calculateRunProgress,
  addEventToSummary,
} from './run-summary'

const createStartEvent = (max_line?: number): RunEventData => ({ log_type: 'flow', status: 'init', max_line })
const createLineEvent = (line: number, log_type = 'flow'): RunEventData => ({ log_type, line })

test.each<[string, RunEventData[], number]>([
  ['no decrease in a loop', [createStartEvent(20), createLineEvent(5), createLineEvent(3)], 25],
  ['only lines of the flow are counted', [createStartEvent(20), createLineEvent(5, 'code')], 0],
  ['rounded down', [createStartEvent(3), createLineEvent(2)], 66],
  ['at most 100', [createStartEvent(2), createLineEvent(5)], 100],
  ['0 if the number of lines is unknown', [createStartEvent(), createLineEvent(5)], 0],
])('calculateRunProgress returns the progress of a run in percent: %s', (_name, events, percent) => {
  // The time 0 is arbitrary, because the progress doesn't depend on it.
  expect(
    calculateRunProgress(
      events.reduce((summary, event) => addEventToSummary(summary, event, 0), createEmptyRunSummary(0)),
    ),
  ).toBe(percent)
})

// 3725 full seconds are 1 h, 2 min and 5 s. Hours don't wrap at 24.
test.each([
  [3725_999, '01:02:05'],
  [360_000_000, '100:00:00'],
])('for %i milliseconds, formatElapsedTime returns %s', (time, text) =>
  expect(formatElapsedTime(time)).toBe(text),
)
