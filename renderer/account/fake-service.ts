import axios, { AxiosError } from 'axios'
import { http_default } from '@/foundation/transport/http'

/**
 * In tests, this error stands for a response in which the service rejects the request. Any other error means
 * that the service doesn't respond.
 */
export class Refusal extends Error {
  readonly code: string

  constructor(message: string, code = '900100') {
    super(message)
    this.code = code
  }
}

/**
 * Replaces the local service of the engine in tests. `answers` contains the response for each path: data, an
 * error, or a promise of one of them. A function can also create the response from the parameters of the
 * request. Returns a list to which the path of each request is added.
 */
export function installFakeService(answers: Record<string, unknown>): string[] {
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
