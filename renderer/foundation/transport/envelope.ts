import type { AxiosRequestConfig, AxiosResponse } from 'axios'

/** What every answer of the services is wrapped in. */
export interface ApiResponse<Data = unknown> {
  code: string | number
  data: Data
  message?: string
  msg?: string
  ret?: number
}

/** The `data` of a list that is read page by page. */
export interface Paged<Item> {
  records: Item[]
  total: number
}

declare module 'axios' {
  interface AxiosRequestConfig {
    /** False: the caller tells the user about a failure itself. */
    toast?: boolean
    /** Answers the request in place of the service. */
    mock?: (request: InternalAxiosRequestConfig) => unknown
  }
}

export type RequestOptions = AxiosRequestConfig

/** An answer as it came, with its status, its headers and the request that it belongs to. */
export type ApiAnswer = AxiosResponse<ApiResponse>
