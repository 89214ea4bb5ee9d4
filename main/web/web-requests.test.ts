import { expect, test, vi } from 'vitest'
import { setLocalServerPort } from './local-server'
import { sessionHanlder } from './web-requests'

type Listener = (details: object, callback: (answer: object) => void) => void

const { listeners } = vi.hoisted(() => ({ listeners: new Map<string, Listener>() }))
vi.mock('electron', () => {
  const keep = (event: string) => (_filter: object, listener: Listener) => listeners.set(event, listener)
  const events = ['onBeforeRequest', 'onBeforeSendHeaders', 'onHeadersReceived']
  const webRequest = Object.fromEntries(events.map((event) => [event, keep(event)]))
  return {
    app: { isPackaged: true, getAppPath: () => '/app', getPath: () => '/work' },
    session: { defaultSession: { webRequest } },
  }
})

sessionHanlder()
setLocalServerPort(4711)

const ask = (event: string, details: object) =>
  new Promise((resolve) => listeners.get(event)?.({ method: 'GET', ...details }, resolve))

test('the sign-in that the console gives goes back to it, whatever the service answers in between', async () => {
  const url = 'http://127.0.0.1:8003/login'
  await ask('onHeadersReceived', { url, responseHeaders: { 'Set-Cookie': ['jwt=abc; Path=/'] } })
  await ask('onHeadersReceived', {
    url: 'http://localhost:4711/login',
    responseHeaders: { 'Set-Cookie': ['jwt=other'] },
  })
  expect(await ask('onBeforeSendHeaders', { url, requestHeaders: {} })).toEqual({
    requestHeaders: { Cookie: 'jwt=abc;' },
  })
})

test.each([
  ['image', '/api/robot/market-resource/delete-app', true],
  ['mainFrame', '/api/robot/market-resource/delete-app', true],
  ['other', '/scheduler/executor/stop', true],
  ['image', '/api/resource/file/download', false],
  ['xhr', '/api/robot/market-resource/delete-app', false],
])('a request of the type %s for %s is held back: %s', async (resourceType, path, cancel) => {
  const url = `http://127.0.0.1:4711${path}`
  expect(await ask('onBeforeRequest', { url, resourceType })).toEqual({ cancel })
})

test("a service without a word on other origins answers the client's pages, and those alone", async () => {
  const url = 'http://localhost:4711/scheduler/executor/status'
  const responseHeaders = { token: ['t1'], 'access-control-allow-origin': ['*'] }
  expect(await ask('onHeadersReceived', { url, responseHeaders })).toEqual({
    responseHeaders: {
      token: ['t1'],
      'Access-Control-Allow-Origin': ['rpa://localhost'],
      'Access-Control-Expose-Headers': ['token'],
    },
  })
  expect(await ask('onHeadersReceived', { url, method: 'OPTIONS' })).toMatchObject({
    statusLine: expect.stringMatching(/ 204 /),
    responseHeaders: { 'Access-Control-Allow-Origin': ['rpa://localhost'] },
  })
  expect(await ask('onHeadersReceived', { url: 'http://localhost:8080/', responseHeaders })).toEqual({})
})
