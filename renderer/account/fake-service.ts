import axios, { AxiosError } from 'axios'
import { http_default } from '@/foundation/transport/http'

/**
 * Stands in for the engine's service in tests. Each path has its data, an error, or a promise of either; the
 * paths asked for are kept in the list that it gives back.
 */
export function fakeService(answers: Record<string, unknown>): string[] {
  const asked: string[] = []
  axios.defaults.adapter = async (config) => {
    const path = axios.getUri({ url: config.url, params: config.params })
    asked.push(path)
    const data = await answers[config.url ?? '']
    if (data instanceof Error) throw new AxiosError(data.message, 'ERR_NETWORK', config)
    return { data: { code: '000000', data }, status: 200, statusText: 'OK', headers: {}, config }
  }
  http_default.init()
  http_default.resolveReadyPromise()
  return asked
}
