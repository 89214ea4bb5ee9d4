/*
 * Checks over real HTTP and WebSocket connections whom the server answers, which CORS headers it
 * sends and how it reports errors. The tests share one engine, which starts before the first of
 * them runs. Most tests set headers such as `Origin` by hand to pose as a page of the client, a
 * foreign page or a local program, then look at the status or the body of the response.
 */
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
  // Discards the body. An unread response would keep its connection occupied.
  response.resume()
  return response.statusCode
}

// `Sec-Fetch-Site: none` alone would be accepted, so the prefetch case fails only because of
// `Sec-Purpose`. The origin "null" is a text like any other, not a missing header, so it is
// compared with the known origins and rejected. In the last case, 404 proves that the request got
// past the origin check and that only the file is missing.
test.each([
  ['a page of the client gets the status 200', listPath, { Origin: 'rpa://localhost' }, 200],
  [
    'a page of the client in development gets the status 200',
    listPath,
    { Origin: 'http://localhost:1420' },
    200,
  ],
  ['a program on this computer gets the status 200', listPath, {}, 200],
  ['a page of another origin gets the status 403', listPath, { Origin: 'http://localhost:3000' }, 403],
  ['a page with the origin "null" gets the status 403', listPath, { Origin: 'null' }, 403],
  ['an image on a foreign page gets the status 403', listPath, { 'Sec-Fetch-Site': 'cross-site' }, 403],
  [
    'a prefetch request of a browser gets the status 403',
    listPath,
    { 'Sec-Fetch-Site': 'none', 'Sec-Purpose': 'prefetch' },
    403,
  ],
  ['a request to a foreign host name gets the status 403', listPath, { Host: 'foreign.example' }, 403],
  [
    'a missing image on a page of the client gets the status 404, not 403',
    '/api/resource/file/download?fileId=1',
    { 'Sec-Fetch-Site': 'cross-site' },
    404,
  ],
])(
  'the server accepts requests only from the client and from local programs: %s',
  async (_, path, headers, status) => {
    expect(await statusOf(path, headers)).toBe(status)
  },
)

test('the server accepts requests from the origin in QUORVIX_SANDBOX_PAGE_ORIGIN', async () => {
  const headers = { Origin: 'https://localhost.rpa.invalid' }
  expect(await statusOf(listPath, headers)).toBe(403)
  // The server reads this variable anew for each request that has an unknown origin, so the
  // running engine accepts the origin without a restart.
  vi.stubEnv('QUORVIX_SANDBOX_PAGE_ORIGIN', headers.Origin)
  expect(await statusOf(listPath, headers)).toBe(200)
  vi.unstubAllEnvs()
})

test('the response to a CORS preflight request allows the requested method and headers', async () => {
  const headers = {
    Origin: 'http://localhost:1420',
    'Access-Control-Request-Method': 'DELETE',
    'Access-Control-Request-Headers': 'content-type,x-requested-with',
  }
  // Despite its name, `get` keeps the method from the options. It differs from `request` in ending
  // the request by itself.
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

test('responses to the origin rpa://localhost have no CORS headers, because the client adds these headers', async () => {
  const response = await fetch(engine.url(listPath), { headers: { Origin: 'rpa://localhost' } })
  expect([...response.headers.keys()].filter((name) => name.startsWith('access-control-'))).toEqual([])
})

test('the server rejects WebSocket connections of foreign web pages with the status 403', async () => {
  const address = `ws://127.0.0.1:${engine.port}/scheduler/executor/run/1`
  const foreignPageSocket = new WebSocket(address, { origin: 'http://foreign.example' })
  // When `once` waits for the event `error` itself, it resolves to the arguments of the event
  // instead of rejecting, hence the list with one error.
  expect(await once(foreignPageSocket, 'error')).toMatchObject([{ message: expect.stringContaining('403') }])
  // The same address must work for the client. This shows that the 403 above was due to the
  // origin, not to the path.
  const clientSocket = new WebSocket(address, { origin: 'rpa://localhost' })
  await once(clientSocket, 'open')
  clientSocket.close()
})

test('the server translates error messages into the language of the header Accept-Language', async () => {
  const requestMissingElement = async (language: string) => {
    const query = { robotId: 'unknown' }
    const headers = { 'Accept-Language': language }
    const response = await fetch(engine.url('/api/robot/element/detail', { elementId: 'x', ...query }), {
      method: 'POST',
      headers,
    })
    return response.json()
  }
  expect(await requestMissingElement('zh-CN')).toEqual({
    code: '400',
    data: null,
    message: '内容不存在或已被删除',
  })
  expect(await requestMissingElement('en-US')).toEqual({
    code: '400',
    data: null,
    message: 'This no longer exists',
  })
})

const mailAccount = { emailService: 'x', emailProtocol: 'IMAP', emailAccount: 'x', authorizationCode: 'x' }

// `{ toString: 1 }` survives the conversion to JSON, but `String()` throws a TypeError for it, so
// a handler must check the type before converting. The last two ids are strings, but neither 300
// characters nor half a surrogate pair fit the pattern in `Arguments.newId`.
test.each([
  ['/api/robot/atom-new/list', { keys: [{ toString: 1 }] }],
  ['/api/robot/require/delete', { idList: [{ toString: 1 }] }],
  ['/api/robot/market-resource/share', { robotId: SAMPLE_ROBOT_ID, marketIdList: [{ toString: 1 }] }],
  ['/api/robot/taskMail/save', { ...mailAccount, resourceId: 'x'.repeat(300) }],
  ['/api/robot/taskMail/save', { ...mailAccount, resourceId: '\ud800' }],
])('if the body of a request to %s is invalid, the response has the status 400: %j', async (path, body) => {
  const headers = { 'Content-Type': 'application/json' }
  const { status } = await fetch(engine.url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  expect(status).toBe(400)
})

test('if QUORVIX_TEST_CONTROLS is not set, the path /test/requests returns the status 404', async () => {
  // The routes for tests are only added while the app is built, so the variable matters when the
  // engine starts, not when this request arrives.
  await expect(engine.get('/test/requests')).rejects.toThrow('404')
})
