import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRunlogStore } from './runlog-store'

let log: ReturnType<typeof useRunlogStore>
const add = (count: number) => Array.from({ length: count }, () => log.addLog({ msg_str: 'line' }))

beforeEach(() => {
  vi.useFakeTimers()
  log = useRunlogStore(createPinia())
})
afterEach(() => vi.useRealTimers())

test('the first line shows at once, later ones when the robot is quiet, or after a second', () => {
  add(3)
  expect(log.logList).toHaveLength(1)
  vi.advanceTimersByTime(300)
  expect(log.logList).toHaveLength(3)

  for (let count = 0; count < 5; count++) {
    expect(log.logList).toHaveLength(3)
    add(1)
    vi.advanceTimersByTime(200)
  }
  expect(log.logList).toHaveLength(8)
})

test('the oldest lines go beyond 10,000, and no id comes twice', () => {
  add(10_005)
  vi.runAllTimers()
  add(5)
  vi.runAllTimers()
  expect(log.logList[0]?.id).toBe('row_10')
  expect(new Set(log.logList.map(({ id }) => id)).size).toBe(10_000)
})

test('what was waiting when the log was cleared does not come into the next', () => {
  add(3)
  log.clearLogs()
  log.addLog({ msg_str: 'new' })
  vi.runAllTimers()
  expect(log.logList.map(({ content }) => content)).toEqual(['new'])
})
