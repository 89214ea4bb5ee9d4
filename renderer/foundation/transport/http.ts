import axios, {
  isCancel,
  type AxiosError,
  type AxiosInstance,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
  type Method,
} from 'axios'
import { REJECT_CODES, RELOGIN_CODES, SUCCESS_CODES } from './codes'
import { getBaseUrl, reLogin } from './env'
import type { ApiAnswer, ApiResponse, RequestOptions } from './envelope'
import { exactNumbers } from './exact-numbers'
import { message } from '../page/feedback'
import { language, t } from '../i18n/i18n'
import { createDeferred } from '../helpers/promises'
import { storage } from '../platform/storage'

interface RequestDescription {
  method: Method
  path: string
  query?: object | null
  body?: unknown
  options?: RequestOptions
}

function createAxiosInstance(): AxiosInstance {
  const axiosInstance = axios.create({
    baseURL: getBaseUrl(),
    headers: {
      'Content-Type': 'application/json;charset=UTF-8',
      'X-Requested-With': 'XMLHttpRequest',
    },
    timeout: 20_000,
    withCredentials: false,
    responseType: 'json',
    ...exactNumbers,
    // Send a list as `id=1&id=2`, without brackets or indexes.
    paramsSerializer: { indexes: null },
  })
  axiosInstance.interceptors.request.use(prepareRequest)
  axiosInstance.interceptors.response.use(checkResponse, reportFailure)
  return axiosInstance
}

function prepareRequest(request: InternalAxiosRequestConfig): InternalAxiosRequestConfig {
  request.headers.set('Accept-Language', language.value)
  const { mock } = request
  if (mock) {
    request.adapter = async (config) => ({
      data: await mock(config),
      status: 200,
      statusText: 'OK',
      headers: { 'content-type': 'application/json' },
      config,
    })
  }
  return request
}

function checkResponse(result: AxiosResponse): ApiAnswer {
  if (result.config.responseType === 'blob') {
    return { ...result, data: { code: '0000', data: result.data } }
  }
  // The response isn't a JSON object, because the server has failed or another program has responded. Treat
  // the response as a failure without a result code.
  if (typeof result.data !== 'object' || result.data === null) result.data = { code: '', data: result.data }
  const { code, ret, message: text, msg }: ApiResponse = result.data
  if (!SUCCESS_CODES.includes(code) && result.config.toast !== false) {
    void message.error(text || msg || t('components.auth.serviceError'))
  }
  if (RELOGIN_CODES.includes(code) || ret === 302) reLogin(result)
  const token = result.headers.token
  if (token) storage.set('tokenValue', token, 'sessionStorage')
  if (REJECT_CODES.includes(code)) throw result
  return result
}

function reportFailure(error: AxiosError): never {
  const { response, config } = error
  // The message of Axios is technical and always in English. Replace it, because the user may see it.
  if (!response && !isCancel(error)) error.message = t('networkError')
  if (config?.toast !== false) {
    if (response?.status === 403) void message.error(t('noPermission'))
    else void message.error(response ? `${response.status} ${response.statusText}` : error.message)
  }
  throw error
}

/** Sends requests to the engine's local server, which forwards some of them to the remote server. */
class HttpClient {
  readonly HTTP_READY_KEY = 'httpReady'
  instance = createAxiosInstance()
  /**
   * All requests wait for this promise. The page resolves it as soon as the engine's local server can be
   * used.
   */
  readonly readyPromise = createDeferred()

  constructor() {
    if (storage.get(this.HTTP_READY_KEY, 'sessionStorage') === 'true') this.readyPromise.resolve()
    // If the engine restarts with another port, only the main window is informed, and stores the new port. In
    // all other windows, the browser then emits this event.
    addEventListener('storage', ({ key }) => key === 'route_port' && this.init())
  }

  /** Sends all further requests to the port that the engine has reported last. */
  init(): void {
    this.instance = createAxiosInstance()
  }

  /**
   * Called when the engine's local server can be used. Sends all waiting requests. Later pages in this window
   * don't have to wait any more.
   */
  resolveReadyPromise(): void {
    storage.set(this.HTTP_READY_KEY, true, 'sessionStorage')
    this.readyPromise.resolve()
  }

  async request<Data>(description: RequestDescription): Promise<ApiResponse<Data>> {
    await this.readyPromise.promise
    const { method, path, query, body, options } = description
    const { data: envelope } = await this.instance.request<ApiResponse<Data>>({
      method,
      url: path,
      params: query,
      data: body,
      ...options,
    })
    if (!SUCCESS_CODES.includes(envelope.code)) throw envelope
    return envelope
  }

  get<Data>(path: string, query?: object | null, options?: RequestOptions) {
    return this.request<Data>({ method: 'GET', path, query, options })
  }

  delete<Data>(path: string, query?: object | null, options?: RequestOptions) {
    return this.request<Data>({ method: 'DELETE', path, query, options })
  }

  put<Data>(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<Data>({ method: 'PUT', path, body, options })
  }

  post<Data>(path: string, body?: object | null, options?: RequestOptions) {
    return this.request<Data>({ method: 'POST', path, body: body ? withoutNulls(body) : undefined, options })
  }

  postForm<Data>(path: string, fields: object, options?: RequestOptions) {
    const body = new URLSearchParams()
    for (const [name, value] of Object.entries(withoutNulls(fields))) body.append(name, String(value))
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded', ...options?.headers }
    return this.request<Data>({ method: 'POST', path, body, options: { ...options, headers } })
  }

  postFormData<Data>(
    path: string,
    fields: FormData | Record<string, string | Blob>,
    options?: RequestOptions,
  ) {
    // Axios adds the boundary between the parts to this header.
    const headers = { ...options?.headers, 'Content-Type': 'multipart/form-data' }
    return this.request<Data>({
      method: 'POST',
      path,
      body: toFormData(fields),
      options: { ...options, headers },
    })
  }

  getBlob(path: string, query?: object | null, options?: RequestOptions) {
    return this.request<Blob>({ method: 'GET', path, query, options: { responseType: 'blob', ...options } })
  }

  getStream(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<Blob>({ method: 'GET', path, body, options: { responseType: 'blob', ...options } })
  }

  postStream(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<Blob>({ method: 'POST', path, body, options: { responseType: 'blob', ...options } })
  }

  postBlob(path: string, body?: unknown, options?: RequestOptions) {
    return this.request<Blob>({ method: 'POST', path, body, options: { responseType: 'blob', ...options } })
  }
}

/**
 * Replaces null and undefined by empty strings. The server expects an empty string for a field without a
 * value.
 */
function withoutNulls(body: object): object {
  if (Array.isArray(body)) return body
  return Object.fromEntries(Object.entries(body).map(([name, value]) => [name, value ?? '']))
}

function toFormData(fields: FormData | Record<string, string | Blob>): FormData {
  if (fields instanceof FormData) return fields
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return form
}

export const http_default = new HttpClient()
