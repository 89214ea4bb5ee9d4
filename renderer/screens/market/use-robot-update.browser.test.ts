import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { ReportedError } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { useRobotUpdate } from './use-robot-update'

afterEach(() => void vi.useRealTimers())

test('useRobotUpdate checks every ten seconds whether there are updates for robots from markets', async () => {
  vi.useFakeTimers()
  const local = { robotId: '2', updateStatus: 0 }
  let rows = [
    { appId: 'a', robotId: '1', updateStatus: 0 },
    local,
    { appId: 'c', robotId: '3', updateStatus: 0 },
  ]
  const data = [
    { appId: 'a', robotId: '1', updateStatus: 1 },
    { appId: 'other', robotId: '3', updateStatus: 1 },
  ]
  const check = vi.spyOn(http_default, 'post')
  check.mockRejectedValueOnce(new ReportedError('Gone')).mockResolvedValue({ code: '000000', data })
  const scope = effectScope()
  scope.run(() => useRobotUpdate('robot', () => rows))

  await vi.advanceTimersByTimeAsync(20_000)
  expect(check.mock.calls.map(([, body]) => body)).toEqual(
    Array(2).fill({ appIdListStr: 'a,c', robotIdListStr: '1,3' }),
  )
  expect(rows.map(({ updateStatus }) => updateStatus)).toEqual([1, 0, 0])

  rows = [local]
  await vi.advanceTimersByTimeAsync(10_000)
  expect(check).toHaveBeenCalledTimes(2)
  scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
