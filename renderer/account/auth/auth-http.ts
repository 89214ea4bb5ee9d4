import axios, { isAxiosError, type AxiosRequestConfig } from 'axios'
import type { ApiResponse } from '@/foundation/transport/envelope'
import { message } from '@/foundation/page/feedback'
import { t } from '@/foundation/i18n/i18n'
import { storage } from '@/foundation/platform/storage'

const BASE_URL_KEY = 'authBaseUrl'
const DEFAULT_BASE_URL = '/api'
const SUCCESS_CODE = '000000'

let baseUrl = storage.get(BASE_URL_KEY) || DEFAULT_BASE_URL

/** Sets where the account service is reached, for this page and those opened after it. */
export function setAuthBaseUrl(url: string): void {
  baseUrl = url || DEFAULT_BASE_URL
  storage.set(BASE_URL_KEY, baseUrl)
}

function failureText(failure: unknown): string {
  if (isAxiosError(failure) && failure.response) {
    return `${failure.response.status} ${failure.response.statusText}`.trim()
  }
  return (failure instanceof Error && failure.message) || t('components.auth.serviceError')
}

async function authRequest<Data>(request: AxiosRequestConfig): Promise<ApiResponse<Data>> {
  const { data: envelope } = await axios
    .request<ApiResponse<Data>>({
      baseURL: baseUrl,
      timeout: 20_000,
      headers: { 'Content-Type': 'application/json;charset=UTF-8' },
      ...request,
    })
    .catch((failure) => {
      const text = failureText(failure)
      void message.error(text)
      // Not the failure itself: it holds the whole request, with the password that callers would log.
      throw new Error(text)
    })
  if (envelope.code === SUCCESS_CODE) return envelope
  void message.error(envelope.message || envelope.msg || t('components.auth.serviceError'))
  throw envelope
}

/**
 * The client of the account service. Unlike the other services' client it waits for nothing, sends the page
 * nowhere, and always tells the user about a failure.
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
