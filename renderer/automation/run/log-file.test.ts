/*
 * Checks how both log parsers flatten entries and treat malformed input.
 */
import { expect, test } from 'vitest'
import { parseStoredLog, text2LogArray } from './log-file'

const first = '{"event_time":1,"data":{"msg_str":"start"}}'
/**
 * Has two times to show which one wins: `text2LogArray` returns the inner 3, `parseStoredLog` the
 * outer 2.
 */
const second = '{"event_time":2,"data":{"msg_str":"end","event_time":3}}'

test('text2LogArray skips empty and incomplete lines of a log file', () => {
  expect(text2LogArray(`${first}  \r\n   \n{"event_time":\nnull\n${second}\n{"ev`)).toEqual([
    { event_time: 1, msg_str: 'start' },
    { event_time: 3, msg_str: 'end' },
  ])
})

test("parseStoredLog returns log entries with their times, and throws if the text isn't a JSON list", () => {
  expect(parseStoredLog(`[${second}]`)).toEqual([{ event_time: 2, msg_str: 'end' }])
  expect(() => parseStoredLog(first)).toThrow()
})
