/*
 * Checks the requests with which a test controls the responses of the engine. The steps of the
 * test share one engine and build on each other: the log of received requests grows until the
 * reset at the end.
 */
import { expect, test, vi } from 'vitest'
import { startTestEngine } from '../test-engine'
import type { PreparedAnswer } from './test-controls'

// Set before the engine starts, so that the value is already there during the start.
vi.stubEnv('QUORVIX_TEST_CONTROLS', '1')
const engine = await startTestEngine()
const path = '/scheduler/executor/status'

async function prepareResponse(
  preparedResponse: Omit<PreparedAnswer, 'path'>,
  requestPath = path,
): Promise<void> {
  await engine.steer('/test/answer', { path: requestPath, ...preparedResponse })
}

test('a test can replace the response for a path and read all received requests', async () => {
  await prepareResponse({ body: { code: '401', message: '请登录' } })
  await expect(engine.post(path, { a: 1 })).rejects.toThrow('401: 请登录')
  // Replaces the whole earlier entry for this path, so the body with the code 401 no longer
  // applies.
  await prepareResponse({ status: 403 })
  await expect(engine.post(path, {})).rejects.toThrow('HTTP 403')
  await prepareResponse({ isSilent: true })
  await expect(
    fetch(engine.url(path), { method: 'POST', signal: AbortSignal.timeout(100) }),
  ).rejects.toThrow()
  // Without a status and a body, the usual response follows after the delay, with the additional
  // header.
  await prepareResponse({ headers: { token: 't1' }, delayMs: 50 })
  const start = performance.now()
  const response = await fetch(engine.url(path), { method: 'POST' })
  expect(performance.now() - start).toBeGreaterThan(45)
  expect(response.headers.get('token')).toBe('t1')
  expect(await response.json()).toMatchObject({ data: { running: false } })

  await prepareResponse({ body: { code: '000000', data: 'gone', message: '' } }, '/api/robot/any')
  const headers = { 'Content-Type': 'application/json' }
  await fetch(engine.url('/api/robot/any', { id: '5' }), { method: 'DELETE', headers, body: '{"b":2}' })

  const receivedRequests = await (await fetch(engine.url('/test/requests'))).json()
  // Four POST requests to `path` and one DELETE request. Requests under `/test/` are not recorded.
  expect(receivedRequests).toHaveLength(5)
  expect(receivedRequests[0]).toMatchObject({ method: 'POST', url: path, body: { a: 1 } })
  expect(receivedRequests[4]).toMatchObject({ method: 'DELETE', url: '/api/robot/any?id=5', body: { b: 2 } })
  await engine.steer('/test/reset', {})
  expect(await engine.post(path, {})).toEqual({ running: false })
})
