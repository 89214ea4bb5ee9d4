import type { AxiosRequestConfig, AxiosResponse } from 'axios'

/** The JSON object in every response of the server: the requested data and a result code. */
export interface ApiResponse<Data = unknown> {
  code: string | number
  data: Data
  message?: string
  msg?: string
  ret?: number
}

/** One page of a long list, and the number of items in the whole list. */
export interface Paged<Item> {
  records: Item[]
  total: number
}

declare module 'axios' {
  interface AxiosRequestConfig {
    /**
     * Whether the HTTP client shows an error message if the request fails. Set this to false if the calling
     * code shows its own message.
     */
    toast?: boolean
    /** A function that creates the response. If it is set, the request isn't sent to the server. */
    mock?: (request: InternalAxiosRequestConfig) => unknown
  }
}

export type RequestOptions = AxiosRequestConfig

/** A complete HTTP response, with its status, its headers and the request. */
export type ApiAnswer = AxiosResponse<ApiResponse>
