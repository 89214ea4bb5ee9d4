import axios, { AxiosError } from 'axios'
import { http_default } from '@/foundation/transport/http'

/** An answer of the service that says no; any other error stands for no answer at all. */
export class Refusal extends Error {
  readonly code: string

  constructor(message: string, code = '900100') {
    super(message)
    this.code = code
  }
}

/**
 * Stands in for the engine's service in tests. Each path has its data, an error, a promise of either, or a function
 * of the request's fields that answers one of these. Gives back the list of the paths asked for.
 */
export function fakeService(answers: Record<string, unknown>): string[] {
  const asked: string[] = []
  axios.defaults.adapter = async (config) => {
    const path = axios.getUri({ url: config.url, params: config.params })
    asked.push(path)
    const given = answers[config.url ?? '']
    const data = await (typeof given === 'function'
      ? given({ ...config.params, ...JSON.parse(config.data ?? '{}') })
      : given)
    const answer = { status: 200, statusText: 'OK', headers: {}, config }
    if (data instanceof Refusal) return { ...answer, data: { code: data.code, message: data.message } }
    if (data instanceof Error) throw new AxiosError(data.message, 'ERR_NETWORK', config)
    return { ...answer, data: { code: '000000', data } }
  }
  http_default.init()
  http_default.resolveReadyPromise()
  return asked
}
