import { afterEach, expect, test, vi } from 'vitest'
import { text2LogArray } from './log-file'

afterEach(() => vi.restoreAllMocks())

test('a log file is read whole or not at all', () => {
  const first = '{"event_time":1,"data":{"msg":"start"}}'
  const second = '{"event_time":2,"data":{"msg":"end","event_time":3}}'
  expect(text2LogArray(`${first}  \r\n   \n${second}\n`)).toEqual([
    { event_time: 1, msg: 'start' },
    { event_time: 3, msg: 'end' },
  ])
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect(text2LogArray(`${first}\n{"event_time":`)).toEqual([])
  expect(log).toHaveBeenCalledOnce()
})
