import { expect, test } from 'vitest'
import { parseStoredLog, text2LogArray } from './log-file'

const first = '{"event_time":1,"data":{"msg_str":"start"}}'
const second = '{"event_time":2,"data":{"msg_str":"end","event_time":3}}'

test('a log file is read around its empty and half-written lines', () => {
  expect(text2LogArray(`${first}  \r\n   \n{"event_time":\nnull\n${second}\n{"ev`)).toEqual([
    { event_time: 1, msg_str: 'start' },
    { event_time: 3, msg_str: 'end' },
  ])
})

test("a stored log keeps each entry's own time, and is refused where it is no list", () => {
  expect(parseStoredLog(`[${second}]`)).toEqual([{ event_time: 2, msg_str: 'end' }])
  expect(() => parseStoredLog(first)).toThrow()
})
