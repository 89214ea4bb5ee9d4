import type { RequestListener } from 'node:http'
import { expect, test, vi } from 'vitest'
import { normalizeEndpoint } from '../renderer/screens/home/settings/model/endpoint.ts'
import { probeEndpoint } from '../renderer/screens/home/settings/model/probe.ts'
import { serveLocally } from './local-server.ts'

const KEY = 'sk-secret-1234'

async function probeAgainst(
  listener: RequestListener,
  { apiKey = KEY, cancel = new AbortController() } = {},
) {
  const endpoint = normalizeEndpoint(await serveLocally(listener))
  return probeEndpoint({ endpoint, model: 'Small', apiKey }, cancel.signal)
}

const respondWith =
  (status: number, chat: string, models = 'no list'): RequestListener =>
  ({ url }, response) =>
    url === '/v1/models' ? response.end(models) : response.writeHead(status).end(chat)

test.each([
  ['{"choices":[{"message":{"content":"pong"}}]}', '{"data":[{"id":"small"}]}', 'pong', true],
  [`{"choices":[{"text":"${'a'.repeat(70)}"}]}`, '{"data":[null,{"id":"big"}]}', 'a'.repeat(60), false],
  ['no JSON', 'no JSON', '', undefined],
])(
  'probeEndpoint returns ok: true if the language model responds with %s',
  async (chat, models, sample, modelListed) => {
    expect(await probeAgainst(respondWith(200, chat, models))).toMatchObject({
      ok: true,
      sample,
      modelListed,
    })
  },
)

test.each([
  [401, `{"error":{"message":"Wrong: ${KEY}"}}`, 'errUnauthorized', 'Wrong: sk-****1234'],
  [403, 'a'.repeat(400), 'errUnauthorized', 'a'.repeat(300)],
  [404, 'Nothing', 'errNotFound', 'Nothing'],
  [429, 'Slowly', 'errRateLimited', undefined],
  [422, 'No', 'errHttp', 'No'],
  [503, 'Loading', 'errServer', 'Loading'],
  [300, 'Choose', 'errUnknown', 'Choose'],
])(
  'probeEndpoint returns ok: false and the reason if the server responds with status %i',
  async (status, body, key, detail) => {
    const result = await probeAgainst(respondWith(status, body))
    expect(result).toMatchObject({ ok: false, messageKey: `probe.${key}` })
    expect(result?.messageParams?.detail).toBe(detail)
  },
)

test("probeEndpoint returns a network error if the connection breaks, but not if the API key isn't ASCII", async () => {
  const closeConnection: RequestListener = ({ socket }) => socket.destroy()
  expect(await probeAgainst(closeConnection)).toMatchObject({ messageKey: 'probe.errNetworkOrCors' })
  expect(await probeAgainst(closeConnection, { apiKey: '密钥' })).toMatchObject({
    messageKey: 'probe.errUnknown',
  })
})

test.each([
  [
    'timeout',
    expect.objectContaining({ messageKey: 'probe.errTimeout', messageParams: { timeout: 60_000 } }),
  ],
  ['cancel', undefined],
] as const)(
  'if the request for the list of models is aborted, probeEndpoint sends no chat request (reason: %s)',
  async (signalName, result) => {
    const controllers = { timeout: new AbortController(), cancel: new AbortController() }
    vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(controllers.timeout.signal)
    const server = vi.fn(() => controllers[signalName].abort())
    expect(await probeAgainst(server, controllers)).toEqual(result)
    expect(server).toHaveBeenCalledOnce()
  },
)
