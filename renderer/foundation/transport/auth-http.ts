import axios, { HttpStatusCode, isAxiosError, type AxiosRequestConfig } from 'axios'
import { language, t } from '../i18n/i18n'
import { ReportedError } from '../page/failures'
import { message } from '../page/feedback'
import { storage } from '../platform/storage'
import type { ApiResponse } from './envelope'
import { exactNumbers } from './exact-numbers'

const BASE_URL_KEY = 'authBaseUrl'
const DEFAULT_BASE_URL = '/api'
const SUCCESS_CODE = '000000'

let baseUrl = storage.get(BASE_URL_KEY) || DEFAULT_BASE_URL

/**
 * Sets the address of the server for sign-in and accounts. The address is stored, so it also applies to pages
 * that open later.
 */
export function setAuthBaseUrl(url: string): void {
  baseUrl = url || DEFAULT_BASE_URL
  storage.set(BASE_URL_KEY, baseUrl)
}

/** The server hasn't responded to a request. It may have processed the request nevertheless. */
export class UnansweredError extends ReportedError {}

/**
 * Replaces an error of Axios by a new one, because errors are written to the log. The error of Axios contains
 * the whole request, which may include the user's password.
 */
function toSafeError(failure: unknown): ReportedError {
  if (!isAxiosError(failure)) return new ReportedError(t('components.auth.serviceError'))
  if (!failure.response) return new UnansweredError(t('components.auth.noAnswer'))
  const { status, statusText } = failure.response
  const text = `${status} ${statusText}`.trim()
  return status === HttpStatusCode.GatewayTimeout ? new UnansweredError(text) : new ReportedError(text)
}

async function authRequest<Data>({
  toast = true,
  ...request
}: AxiosRequestConfig): Promise<ApiResponse<Data>> {
  const showError = (text: string) => toast && message.error(text)
  const { data: envelope } = await axios
    .request<ApiResponse<Data>>({
      baseURL: baseUrl,
      timeout: 20_000,
      ...exactNumbers,
      headers: { 'Content-Type': 'application/json;charset=UTF-8', 'Accept-Language': language.value },
      ...request,
    })
    .catch((failure) => {
      const error = toSafeError(failure)
      void showError(error.message)
      throw error
    })
  if (envelope.code === SUCCESS_CODE) return envelope
  void showError(envelope.message || envelope.msg || t('components.auth.serviceError'))
  throw envelope
}

/**
 * Sends requests for sign-in and accounts. Unlike `http_default`, it doesn't wait until the engine is ready,
 * and never opens the sign-in page. It shows an error message if a request fails, unless the option `toast`
 * is false.
 */
export const authHttp = {
  get: <Data>(path: string, params?: object, options?: AxiosRequestConfig) =>
    authRequest<Data>({ method: 'GET', url: path, params, ...options }),
  post: <Data>(path: string, data?: object, options?: AxiosRequestConfig) =>
    authRequest<Data>({ method: 'POST', url: path, data, ...options }),
  postparams: <Data>(path: string, params: object, options?: AxiosRequestConfig) =>
    authRequest<Data>({ method: 'POST', url: path, params, ...options }),
  put: <Data>(path: string, data?: object, options?: AxiosRequestConfig) =>
    authRequest<Data>({ method: 'PUT', url: path, data, ...options }),
  del: <Data>(path: string, params?: object, options?: AxiosRequestConfig) =>
    authRequest<Data>({ method: 'DELETE', url: path, params, ...options }),
}
