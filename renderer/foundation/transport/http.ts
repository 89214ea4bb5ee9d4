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

function createTransport(): AxiosInstance {
  const transport = axios.create({
    baseURL: getBaseUrl(),
    headers: {
      'Content-Type': 'application/json;charset=UTF-8',
      'X-Requested-With': 'XMLHttpRequest',
    },
    timeout: 20_000,
    withCredentials: false,
    responseType: 'json',
    ...exactNumbers,
    // Lists as `id=1&id=2`.
    paramsSerializer: { indexes: null },
  })
  transport.interceptors.request.use(prepareRequest)
  transport.interceptors.response.use(judgeAnswer, reportFailure)
  return transport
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

function judgeAnswer(answer: AxiosResponse): ApiAnswer {
  if (answer.config.responseType === 'blob') {
    return { ...answer, data: { code: '0000', data: answer.data } }
  }
  // Something other than the services has answered, or one that broke down.
  if (typeof answer.data !== 'object' || answer.data === null) answer.data = { code: '', data: answer.data }
  const { code, ret, message: text, msg }: ApiResponse = answer.data
  if (!SUCCESS_CODES.includes(code) && answer.config.toast !== false) {
    void message.error(text || msg || t('components.auth.serviceError'))
  }
  if (RELOGIN_CODES.includes(code) || ret === 302) reLogin(answer)
  const token = answer.headers.token
  if (token) storage.set('tokenValue', token, 'sessionStorage')
  if (REJECT_CODES.includes(code)) throw answer
  return answer
}

function reportFailure(error: AxiosError): never {
  const { response, config } = error
  // The transport's own words are English and technical, and callers that ask quietly show them too.
  if (!response && !isCancel(error)) error.message = t('networkError')
  if (config?.toast !== false) {
    if (response?.status === 403) void message.error(t('noPermission'))
    else void message.error(response ? `${response.status} ${response.statusText}` : error.message)
  }
  throw error
}

/** Requests to the engine's service and, behind it, to the console. */
class HttpClient {
  readonly HTTP_READY_KEY = 'httpReady'
  instance = createTransport()
  /** Requests wait for it: the page opens this gate once the service may be asked. */
  readonly readyPromise = createDeferred()

  constructor() {
    if (storage.get(this.HTTP_READY_KEY, 'sessionStorage') === 'true') this.readyPromise.resolve()
    // The main window hears of an engine that has come back elsewhere. The other windows learn it from there.
    addEventListener('storage', ({ key }) => key === 'route_port' && this.init())
  }

  /** Turns to the port that the engine has reported since. */
  init(): void {
    this.instance = createTransport()
  }

  /** Opens the gate, for the later pages of this window too. */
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
    // The transport adds the boundary between the parts.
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

/** The service takes an empty text for a field without a value. */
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
