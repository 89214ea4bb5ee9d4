import { expect, test, vi } from 'vitest'
import { startTestEngine } from '../test-engine'
import type { PreparedAnswer } from './test-controls'

vi.stubEnv('QUORVIX_TEST_CONTROLS', '1')
const engine = await startTestEngine()
const path = '/scheduler/executor/status'

async function answerWith(answer: Omit<PreparedAnswer, 'path'>, onPath = path): Promise<void> {
  await engine.steer('/test/answer', { path: onPath, ...answer })
}

test('a test chooses what a path answers, and reads what it was sent', async () => {
  await answerWith({ body: { code: '401', message: '请登录' } })
  await expect(engine.post(path, { a: 1 })).rejects.toThrow('401: 请登录')
  await answerWith({ status: 403 })
  await expect(engine.post(path, {})).rejects.toThrow('HTTP 403')
  await answerWith({ isSilent: true })
  await expect(
    fetch(engine.url(path), { method: 'POST', signal: AbortSignal.timeout(100) }),
  ).rejects.toThrow()
  await answerWith({ headers: { token: 't1' }, delayMs: 50 })
  const start = performance.now()
  const response = await fetch(engine.url(path), { method: 'POST' })
  expect(performance.now() - start).toBeGreaterThan(45)
  expect(response.headers.get('token')).toBe('t1')
  expect(await response.json()).toMatchObject({ data: { running: false } })

  await answerWith({ body: { code: '000000', data: 'gone', message: '' } }, '/api/robot/any')
  const headers = { 'Content-Type': 'application/json' }
  await fetch(engine.url('/api/robot/any', { id: '5' }), { method: 'DELETE', headers, body: '{"b":2}' })

  const seen = await (await fetch(engine.url('/test/requests'))).json()
  expect(seen).toHaveLength(5)
  expect(seen[0]).toMatchObject({ method: 'POST', url: path, body: { a: 1 } })
  expect(seen[4]).toMatchObject({ method: 'DELETE', url: '/api/robot/any?id=5', body: { b: 2 } })
  await engine.steer('/test/reset', {})
  expect(await engine.post(path, {})).toEqual({ running: false })
})
