/*
 * Checks on a fake clock when the run log shows new lines and which lines it drops, with a new
 * store for each test.
 */
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRunlogStore } from './runlog-store'

let log: ReturnType<typeof useRunlogStore>
const addLines = (count: number) => Array.from({ length: count }, () => log.addLog({ msg_str: 'line' }))

beforeEach(() => {
  vi.useFakeTimers()
  log = useRunlogStore(createPinia())
})
afterEach(() => vi.useRealTimers())

test('the first log line is displayed immediately, further lines together after a short delay', () => {
  addLines(3)
  expect(log.logList).toHaveLength(1)
  vi.advanceTimersByTime(300)
  expect(log.logList).toHaveLength(3)

  // A line every 200 ms never leaves 300 ms of silence, so the limit of 1000 ms after the first
  // pending line applies: at 800 ms there are still 3 lines, at 1000 ms all 8.
  for (let count = 0; count < 5; count++) {
    expect(log.logList).toHaveLength(3)
    addLines(1)
    vi.advanceTimersByTime(200)
  }
  expect(log.logList).toHaveLength(8)
})

test('if a log has more than 10,000 lines, the oldest lines are removed', () => {
  addLines(10_005)
  vi.runAllTimers()
  addLines(5)
  vi.runAllTimers()
  // 10,010 lines were added with positions from 0, so the last 10,000 begin at position 10.
  expect(log.logList[0]?.id).toBe('row_10')
  expect(new Set(log.logList.map(({ id }) => id)).size).toBe(10_000)
})

test("if the log is cleared, log lines that weren't displayed yet are discarded", () => {
  // The first line is displayed at once and two are pending, so both kinds must disappear.
  addLines(3)
  log.clearLogs()
  log.addLog({ msg_str: 'new' })
  vi.runAllTimers()
  expect(log.logList.map(({ content }) => content)).toEqual(['new'])
})
