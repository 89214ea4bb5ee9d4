import axios, { AxiosError } from 'axios'
import { http_default } from '@/foundation/transport/http'

/**
 * An error with which the fake server of a test rejects a request. After any other error, the fake server
 * doesn't respond at all.
 */
export class Refusal extends Error {
  readonly code: string

  constructor(message: string, code = '900100') {
    super(message)
    this.code = code
  }
}

/**
 * Replaces the server in tests. `responsesByPath` contains the data of the response for each path. Instead
 * of data, it can contain an error, or a function that creates the data from the parameters of the request.
 * Returns a list to which the path of each request is added.
 */
export function installFakeServer(responsesByPath: Record<string, unknown>): string[] {
  const asked: string[] = []
  axios.defaults.adapter = async (config) => {
    const path = axios.getUri({ url: config.url, params: config.params })
    asked.push(path)
    const given = responsesByPath[config.url ?? '']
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
