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

const answering =
  (status: number, chat: string, models = 'no list'): RequestListener =>
  ({ url }, response) =>
    url === '/v1/models' ? response.end(models) : response.writeHead(status).end(chat)

test.each([
  ['{"choices":[{"message":{"content":"pong"}}]}', '{"data":[{"id":"small"}]}', 'pong', true],
  [`{"choices":[{"text":"${'a'.repeat(70)}"}]}`, '{"data":[null,{"id":"big"}]}', 'a'.repeat(60), false],
  ['no JSON', 'no JSON', '', undefined],
])('the answer %s passes', async (chat, models, sample, modelListed) => {
  expect(await probeAgainst(answering(200, chat, models))).toMatchObject({ ok: true, sample, modelListed })
})

test.each([
  [401, `{"error":{"message":"Wrong: ${KEY}"}}`, 'errUnauthorized', 'Wrong: sk-****1234'],
  [403, 'a'.repeat(400), 'errUnauthorized', 'a'.repeat(300)],
  [404, 'Nothing', 'errNotFound', 'Nothing'],
  [429, 'Slowly', 'errRateLimited', undefined],
  [422, 'No', 'errHttp', 'No'],
  [503, 'Loading', 'errServer', 'Loading'],
  [300, 'Choose', 'errUnknown', 'Choose'],
])('the status %i fails', async (status, body, key, detail) => {
  const result = await probeAgainst(answering(status, body))
  expect(result).toMatchObject({ ok: false, messageKey: `probe.${key}` })
  expect(result?.messageParams?.detail).toBe(detail)
})

test('a broken connection is a failure of the network, a key that no header can carry is not', async () => {
  const hangUp: RequestListener = ({ socket }) => socket.destroy()
  expect(await probeAgainst(hangUp)).toMatchObject({ messageKey: 'probe.errNetworkOrCors' })
  expect(await probeAgainst(hangUp, { apiKey: '密钥' })).toMatchObject({ messageKey: 'probe.errUnknown' })
})

test.each([
  ['limit', expect.objectContaining({ messageKey: 'probe.errTimeout', messageParams: { timeout: 60_000 } })],
  ['cancel', undefined],
] as const)('the %s ends a test that waits for the models, and no chat is sent', async (end, result) => {
  const ends = { limit: new AbortController(), cancel: new AbortController() }
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(ends.limit.signal)
  const server = vi.fn(() => ends[end].abort())
  expect(await probeAgainst(server, ends)).toEqual(result)
  expect(server).toHaveBeenCalledOnce()
})
