import { afterEach, expect, test, vi } from 'vitest'
import { createPerChannelThrottler } from './messages'

afterEach(() => vi.useRealTimers())

test('drops what follows a delivery within the time, each channel for itself', () => {
  vi.useFakeTimers()
  const mayDeliver = createPerChannelThrottler(1000)
  const start = performance.now()
  const at = (ms: number, channel: string) => {
    vi.advanceTimersByTime(start + ms - performance.now())
    return mayDeliver(channel)
  }
  expect([at(0, 'a'), at(300, 'a'), at(300, 'b'), at(999, 'a'), at(1100, 'a')]).toEqual([
    true,
    false,
    true,
    false,
    true,
  ])
})
