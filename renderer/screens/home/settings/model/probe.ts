import type { ProbeResult } from '@/app/settings/user-setting-format'
import { parseJson } from '@/foundation/helpers/parse-json'
import { attempt } from 'es-toolkit'
import { get } from 'es-toolkit/compat'
import { maskApiKey, type ProbeTarget } from './endpoint'

/**
 * Time limit in milliseconds for the two requests of a connection test together. It is long, because a server
 * may have to load the language model first.
 */
const PROBE_TIMEOUT_MS = 60_000
const MAX_DETAIL_LENGTH = 300
const MAX_SAMPLE_LENGTH = 60

type Outcome = Omit<ProbeResult, 'latencyMs' | 'testedAt'>

function mapProbeError(cause: number | 'timeout' | 'network' | 'other', wholeDetail = ''): Outcome {
  const detail = wholeDetail.slice(0, MAX_DETAIL_LENGTH)
  const failed = (key: string, messageParams: Outcome['messageParams']) => ({
    ok: false,
    messageKey: `probe.${key}`,
    messageParams,
  })
  if (cause === 'timeout') return failed('errTimeout', { timeout: PROBE_TIMEOUT_MS })
  if (cause === 'network') return failed('errNetworkOrCors', { detail })
  if (cause === 'other' || cause < 400) return failed('errUnknown', { detail })
  if (cause === 429) return failed('errRateLimited', { status: cause })
  const facts = { status: cause, detail }
  if (cause === 401 || cause === 403) return failed('errUnauthorized', facts)
  if (cause === 404) return failed('errNotFound', facts)
  return failed(cause >= 500 ? 'errServer' : 'errHttp', facts)
}

/**
 * Returns the first text that is found at one of the paths in the JSON text `body`. Returns undefined if
 * there is none.
 */
function textAt(body: string, ...paths: string[]): string | undefined {
  const answer = parseJson(body)
  return paths.map((path): unknown => get(answer, path)).find((value) => typeof value === 'string')
}

function isModelListed(answer: unknown, model: string): boolean | undefined {
  const models: unknown = get(answer, 'data')
  if (!Array.isArray(models)) return undefined
  return models.some((entry) => String(get(entry, 'id') ?? '').toLowerCase() === model.toLowerCase())
}

const buildProbePayload = (model: string) => ({
  model,
  messages: [{ role: 'user', content: 'ping' }],
  max_tokens: 1,
  temperature: 0,
  stream: false,
})

async function sendProbe({ endpoint, model, apiKey }: ProbeTarget, signal: AbortSignal): Promise<Outcome> {
  // An error message of the server may contain the API key. So mask the key before the message is displayed
  // and stored.
  const withoutKey = (text: string) => (apiKey ? text.replaceAll(apiKey, () => maskApiKey(apiKey)) : text)
  const [badKey, headers] = attempt(() => new Headers(apiKey ? { Authorization: `Bearer ${apiKey}` } : {}))
  if (!headers) return mapProbeError('other', withoutKey(String(badKey)))
  const request: RequestInit = { headers, signal, credentials: 'omit', cache: 'no-store' }

  // Some servers cannot list their models, so ignore a failure of this request.
  const modelListed = await fetch(endpoint.modelsUrl, request)
    .then(async (answer) => (answer.ok ? isModelListed(await answer.json(), model) : undefined))
    .catch(() => undefined)

  try {
    headers.set('Content-Type', 'application/json')
    const payload = JSON.stringify(buildProbePayload(model))
    const answer = await fetch(endpoint.chatUrl, { ...request, method: 'POST', body: payload })
    const body = await answer.text()
    if (!answer.ok) return mapProbeError(answer.status, withoutKey(textAt(body, 'error.message') ?? body))
    const reply = textAt(body, 'choices[0].message.content', 'choices[0].text') ?? ''
    return { ok: true, sample: withoutKey(reply).slice(0, MAX_SAMPLE_LENGTH), modelListed }
  } catch (error) {
    if (signal.aborted) return mapProbeError('timeout')
    return error instanceof TypeError
      ? mapProbeError('network', error.message)
      : mapProbeError('other', String(error))
  }
}

/**
 * Tests the connection to a language model by letting it generate a very short answer. The page sends this
 * request directly, and not through the engine. Resolves to undefined if the test was cancelled.
 */
export async function probeEndpoint(
  target: ProbeTarget,
  cancelSignal: AbortSignal,
): Promise<ProbeResult | undefined> {
  const startedAt = Date.now()
  const outcome = await sendProbe(
    target,
    AbortSignal.any([cancelSignal, AbortSignal.timeout(PROBE_TIMEOUT_MS)]),
  )
  const testedAt = Date.now()
  return cancelSignal.aborted ? undefined : { ...outcome, latencyMs: testedAt - startedAt, testedAt }
}
