import type { AxiosRequestConfig, AxiosResponse } from 'axios'

/** The JSON object in every response of the services: the requested data and a result code. */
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
     * Whether the HTTP client shows a message if the request fails. Set this to false if the calling code
     * shows failures itself.
     */
    toast?: boolean
    /** A function that creates the response. The request is then not sent to the service. */
    mock?: (request: InternalAxiosRequestConfig) => unknown
  }
}

export type RequestOptions = AxiosRequestConfig

/** A complete HTTP response, with its status, its headers and the request. */
export type ApiAnswer = AxiosResponse<ApiResponse>
