import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const ask = (action: string) => engine.post(`/scheduler/window/auto_start/${action}`, {})

test('start with the system is remembered', async () => {
  expect(await ask('check')).toEqual({ autostart: false })
  expect(await ask('enable')).toEqual({ tips: expect.stringContaining('已开启') })
  expect(await ask('check')).toEqual({ autostart: true })
  expect(await ask('disable')).toEqual({ tips: expect.stringContaining('已关闭') })
  expect(await ask('check')).toEqual({ autostart: false })
})
