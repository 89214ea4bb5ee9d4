import { once } from 'node:events'
import { get } from 'node:http'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { SAMPLE_ROBOT_ID } from '../samples/sample-workspace'
import { startTestEngine } from '../test-engine'

const engine = await startTestEngine()
const listPath = '/scheduler/credential/list'

/**
 * Sends a request and resolves to its HTTP status. Doesn't use `fetch`, which refuses to set some of the
 * headers that browsers send.
 */
async function statusOf(path: string, headers: Record<string, string>): Promise<number | undefined> {
  const [response] = await once(get(engine.url(path), { headers }), 'response')
  response.resume()
  return response.statusCode
}

test.each([
  ['a page of the client', listPath, { Origin: 'rpa://localhost' }, 200],
  ['a page in a development run', listPath, { Origin: 'http://localhost:1420' }, 200],
  ['a program on this machine', listPath, {}, 200],
  ['a page of another origin', listPath, { Origin: 'http://localhost:3000' }, 403],
  ['a page without origin', listPath, { Origin: 'null' }, 403],
  ['a picture that a foreign page includes', listPath, { 'Sec-Fetch-Site': 'cross-site' }, 403],
  [
    'what a foreign page has prefetched',
    listPath,
    { 'Sec-Fetch-Site': 'none', 'Sec-Purpose': 'prefetch' },
    403,
  ],
  ['a foreign name that leads to this machine', listPath, { Host: 'foreign.example' }, 403],
  [
    'a picture that the client shows',
    '/api/resource/file/download?fileId=1',
    { 'Sec-Fetch-Site': 'cross-site' },
    404,
  ],
])('%s', async (_, path, headers, status) => {
  expect(await statusOf(path, headers)).toBe(status)
})

test('the origin of the stand-in desktop counts only where it is switched on', async () => {
  const headers = { Origin: 'https://localhost.rpa.invalid' }
  expect(await statusOf(listPath, headers)).toBe(403)
  vi.stubEnv('QUORVIX_SANDBOX_PAGE_ORIGIN', headers.Origin)
  expect(await statusOf(listPath, headers)).toBe(200)
  vi.unstubAllEnvs()
})

test("a browser's page may send what it needs, and read the token", async () => {
  const headers = {
    Origin: 'http://localhost:1420',
    'Access-Control-Request-Method': 'DELETE',
    'Access-Control-Request-Headers': 'content-type,x-requested-with',
  }
  const request = get(engine.url(listPath), { method: 'OPTIONS', headers })
  const [response] = await once(request, 'response')
  expect(response.statusCode).toBe(204)
  expect(response.headers).toMatchObject({
    'access-control-allow-origin': headers.Origin,
    'access-control-allow-methods': expect.stringContaining('DELETE'),
    'access-control-allow-headers': 'content-type,x-requested-with',
    'access-control-expose-headers': 'token',
  })
})

test('leaves it to the shell to let its pages read the answers', async () => {
  const response = await fetch(engine.url(listPath), { headers: { Origin: 'rpa://localhost' } })
  expect([...response.headers.keys()].filter((name) => name.startsWith('access-control-'))).toEqual([])
})

test('sockets are for the client alone', async () => {
  const address = `ws://127.0.0.1:${engine.port}/scheduler/executor/run/1`
  const foreign = new WebSocket(address, { origin: 'http://foreign.example' })
  expect(await once(foreign, 'error')).toMatchObject([{ message: expect.stringContaining('403') }])
  const own = new WebSocket(address, { origin: 'rpa://localhost' })
  await once(own, 'open')
  own.close()
})

test('failures speak the language of the page', async () => {
  const ask = async (language: string) => {
    const query = { robotId: 'unknown' }
    const headers = { 'Accept-Language': language }
    const response = await fetch(engine.url('/api/robot/element/detail', { elementId: 'x', ...query }), {
      method: 'POST',
      headers,
    })
    return response.json()
  }
  expect(await ask('zh-CN')).toEqual({ code: '400', data: null, message: '内容不存在或已被删除' })
  expect(await ask('en-US')).toEqual({ code: '400', data: null, message: 'This no longer exists' })
})

const mailAccount = { emailService: 'x', emailProtocol: 'IMAP', emailAccount: 'x', authorizationCode: 'x' }

test.each([
  ['/api/robot/atom-new/list', { keys: [{ toString: 1 }] }],
  ['/api/robot/require/delete', { idList: [{ toString: 1 }] }],
  ['/api/robot/market-resource/share', { robotId: SAMPLE_ROBOT_ID, marketIdList: [{ toString: 1 }] }],
  ['/api/robot/taskMail/save', { ...mailAccount, resourceId: 'x'.repeat(300) }],
  ['/api/robot/taskMail/save', { ...mailAccount, resourceId: '\ud800' }],
])('arguments that no page sends are refused: %s %j', async (path, body) => {
  const headers = { 'Content-Type': 'application/json' }
  const { status } = await fetch(engine.url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  expect(status).toBe(400)
})

test('nothing can be steered unless a test has switched it on', async () => {
  await expect(engine.get('/test/requests')).rejects.toThrow('404')
})
