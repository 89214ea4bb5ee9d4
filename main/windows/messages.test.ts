/*
 * Checks the throttler on a fake clock that is moved to fixed moments after the start.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createPerChannelThrottler } from './messages'

afterEach(() => vi.useRealTimers())

test('createPerChannelThrottler(1000) allows one message per second on each channel', () => {
  vi.useFakeTimers()
  const mayDeliver = createPerChannelThrottler(1000)
  const start = performance.now()
  const mayDeliverAt = (ms: number, channel: string) => {
    vi.advanceTimersByTime(start + ms - performance.now())
    return mayDeliver(channel)
  }
  // The call at 1100 passes because the refused calls at 300 and 999 don't restart the period:
  // 1100 - 0 >= 1000.
  expect([
    mayDeliverAt(0, 'a'),
    mayDeliverAt(300, 'a'),
    mayDeliverAt(300, 'b'),
    mayDeliverAt(999, 'a'),
    mayDeliverAt(1100, 'a'),
  ]).toEqual([true, false, true, false, true])
})
