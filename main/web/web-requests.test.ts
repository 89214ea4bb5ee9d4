/*
 * Tests the handlers for web requests without a browser. The fake session stores each listener
 * under the name of its event, and `callListener` passes it a made-up request and resolves with
 * the handler's answer. The URL filters are ignored, so the tests cover what the handlers decide,
 * not which requests Electron hands to them.
 */
import { expect, test, vi } from 'vitest'
import { setLocalServerPort } from './local-server'
import { sessionHanlder } from './web-requests'

type Listener = (details: object, callback: (result: object) => void) => void

const { listeners } = vi.hoisted(() => ({ listeners: new Map<string, Listener>() }))
vi.mock('electron', () => {
  const storeListener = (event: string) => (_filter: object, listener: Listener) =>
    listeners.set(event, listener)
  const events = ['onBeforeRequest', 'onBeforeSendHeaders', 'onHeadersReceived']
  const webRequest = Object.fromEntries(events.map((event) => [event, storeListener(event)]))
  return {
    app: { isPackaged: true, getAppPath: () => '/app', getPath: () => '/work' },
    session: { defaultSession: { webRequest } },
  }
})

sessionHanlder()
// This can follow the registration, because the handlers read the port anew for each request.
setLocalServerPort(4711)

/**
 * `details` can override the method `GET`. If no listener is stored for the event, the promise
 * stays pending and the test times out.
 */
const callListener = (event: string, details: object) =>
  new Promise((resolve) => listeners.get(event)?.({ method: 'GET', ...details }, resolve))

test("a sign-in cookie of the local server doesn't replace the sign-in cookie of the remote server", async () => {
  const url = 'http://127.0.0.1:8003/login'
  await callListener('onHeadersReceived', { url, responseHeaders: { 'Set-Cookie': ['jwt=abc; Path=/'] } })
  // This response comes last, so `other` would win if its cookie were stored. But port 4711 isn't
  // in `REQUEST_WHITE_URL`, so the response goes to `replaceCorsHeaders`, which leaves the token
  // alone.
  await callListener('onHeadersReceived', {
    url: 'http://localhost:4711/login',
    responseHeaders: { 'Set-Cookie': ['jwt=other'] },
  })
  expect(await callListener('onBeforeSendHeaders', { url, requestHeaders: {} })).toEqual({
    requestHeaders: { Cookie: 'jwt=abc;' },
  })
})

// The same path is blocked as an image but allowed as `xhr`, because the address is only checked
// for other resource types.
test.each([
  ['image', '/api/robot/market-resource/delete-app', true],
  ['mainFrame', '/api/robot/market-resource/delete-app', true],
  ['other', '/scheduler/executor/stop', true],
  ['image', '/api/resource/file/download', false],
  ['xhr', '/api/robot/market-resource/delete-app', false],
])(
  "a request with the resource type %s to the local server's path %s is blocked: %s",
  async (resourceType, path, cancel) => {
    const url = `http://127.0.0.1:4711${path}`
    expect(await callListener('onBeforeRequest', { url, resourceType })).toEqual({ cancel })
  },
)

test("only the client's pages can read responses of the local server, whatever its own CORS headers allow", async () => {
  const url = 'http://localhost:4711/scheduler/executor/status'
  // The header is in lower case to show that the old one is removed regardless of case. Otherwise
  // the response would contain two contradictory origins.
  const responseHeaders = { token: ['t1'], 'access-control-allow-origin': ['*'] }
  expect(await callListener('onHeadersReceived', { url, responseHeaders })).toEqual({
    responseHeaders: {
      token: ['t1'],
      'Access-Control-Allow-Origin': ['rpa://localhost'],
      'Access-Control-Expose-Headers': ['token'],
    },
  })
  expect(await callListener('onHeadersReceived', { url, method: 'OPTIONS' })).toMatchObject({
    statusLine: expect.stringMatching(/ 204 /),
    responseHeaders: { 'Access-Control-Allow-Origin': ['rpa://localhost'] },
  })
  // Port 8080 belongs to another server, and an empty answer tells Electron to leave the response
  // as it is.
  expect(await callListener('onHeadersReceived', { url: 'http://localhost:8080/', responseHeaders })).toEqual(
    {},
  )
})
