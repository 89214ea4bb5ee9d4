import type { ProbeResult } from '@/app/settings/user-setting-format'
import { parseJson } from '@/foundation/helpers/parse-json'
import { attempt } from 'es-toolkit'
import { get } from 'es-toolkit/compat'
import { maskApiKey, type ProbeTarget } from './endpoint'

/** For both requests together. A local model may have to be loaded first. */
const PROBE_TIMEOUT_MS = 60_000
const LONGEST_DETAIL = 300
const LONGEST_SAMPLE = 60

type Outcome = Omit<ProbeResult, 'latencyMs' | 'testedAt'>

function mapProbeError(cause: number | 'timeout' | 'network' | 'other', wholeDetail = ''): Outcome {
  const detail = wholeDetail.slice(0, LONGEST_DETAIL)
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

/** The first of the places that holds a text, in a body that may be JSON. */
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

async function ask({ endpoint, model, apiKey }: ProbeTarget, signal: AbortSignal): Promise<Outcome> {
  // A server may quote the key, and the result is shown and stored.
  const withoutKey = (text: string) => (apiKey ? text.replaceAll(apiKey, () => maskApiKey(apiKey)) : text)
  const [badKey, headers] = attempt(() => new Headers(apiKey ? { Authorization: `Bearer ${apiKey}` } : {}))
  if (!headers) return mapProbeError('other', withoutKey(String(badKey)))
  const request: RequestInit = { headers, signal, credentials: 'omit', cache: 'no-store' }

  // Not every server has a list of its models.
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
    return { ok: true, sample: withoutKey(reply).slice(0, LONGEST_SAMPLE), modelListed }
  } catch (error) {
    if (signal.aborted) return mapProbeError('timeout')
    return error instanceof TypeError
      ? mapProbeError('network', error.message)
      : mapProbeError('other', String(error))
  }
}

/** Asks the endpoint itself, not through the engine, for one token. Answers nothing when it is cancelled. */
export async function probeEndpoint(
  target: ProbeTarget,
  cancel: AbortSignal,
): Promise<ProbeResult | undefined> {
  const startedAt = Date.now()
  const outcome = await ask(target, AbortSignal.any([cancel, AbortSignal.timeout(PROBE_TIMEOUT_MS)]))
  const testedAt = Date.now()
  return cancel.aborted ? undefined : { ...outcome, latencyMs: testedAt - startedAt, testedAt }
}
