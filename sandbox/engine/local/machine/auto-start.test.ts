/*
 * Switches auto-start on and off through requests, and checks the reported state after each
 * change. The steps depend on their order: the first check expects a new engine in which nothing
 * has been enabled yet.
 */
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const sendRequest = (action: string) => engine.post(`/scheduler/window/auto_start/${action}`, {})

test('the engine reports whether the user has enabled or disabled auto-start', async () => {
  expect(await sendRequest('check')).toEqual({ autostart: false })
  expect(await sendRequest('enable')).toEqual({ tips: expect.stringContaining('已开启') })
  expect(await sendRequest('check')).toEqual({ autostart: true })
  expect(await sendRequest('disable')).toEqual({ tips: expect.stringContaining('已关闭') })
  expect(await sendRequest('check')).toEqual({ autostart: false })
})
