import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import type { ApiResponse, Paged, RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import { RequestError, toRequestError } from '@/foundation/transport/request-error'
import { isPlainObject, retry } from 'es-toolkit'

/**
 * Request options that prevent an automatic error message. For callers that show failures to the user
 * themselves, or ignore them.
 */
export const quiet = { toast: false }
export const noTimeout = { timeout: 0 }
export const longTransfer = { timeout: 5_000_000 }

/** The query parameters with which a table requests one page of a list. */
export interface PageQuery {
  pageNo: number
  pageSize: number
  sortBy?: string
  sortType?: string
}

/**
 * Resolves to the whole JSON object of a response, which contains the data and a result code. If the request
 * fails, the promise rejects with a `RequestError`.
 */
export const mapFailureToRequestError = <Data>(
  request: Promise<ApiResponse<Data>>,
): Promise<ApiResponse<Data>> =>
  request.catch((failure): never => {
    throw toRequestError(failure)
  })

/** Resolves to the `data` of a response, without fields that are null. */
export const getResponseData = async <Data>(request: Promise<ApiResponse<Data>>): Promise<Data> =>
  removeNullFields((await mapFailureToRequestError(request)).data)

export const get = <Data = void>(path: string, query?: object | null, options?: RequestOptions) =>
  getResponseData(http_default.get<Data>(path, query, options))

export const post = <Data = void>(path: string, body?: object | null, options?: RequestOptions) =>
  getResponseData(http_default.post<Data>(path, body, options))

/**
 * Repeats a request if the engine doesn't respond, for instance because it has only just started. Use this
 * for requests that must reach the engine.
 */
export const retryUntilAvailable = <Data>(request: () => Promise<Data>): Promise<Data> =>
  retry(request, { retries: 5, delay: 2000, shouldRetry: isTemporaryFailure })

/**
 * HTTP statuses which mean that the server isn't available at the moment. They don't mean that the requested
 * data is missing.
 */
const UNAVAILABLE_STATUSES = ['502', '503', '504']

/**
 * Returns the result code or HTTP status with which the server has rejected a request. Returns an empty
 * string if the server hasn't responded, or if the session has expired.
 */
export function getRejectionCode(failure: unknown): string {
  if (!(failure instanceof RequestError)) return ''
  const { code, httpStatus = '' } = failure
  if (code) return RELOGIN_CODES.includes(code) ? '' : code
  return UNAVAILABLE_STATUSES.includes(String(httpStatus)) ? '' : String(httpStatus)
}

/**
 * Reads data that may not exist, and resolves to undefined if it doesn't. For a short time, the engine may
 * also reject requests for existing data. So a rejected request is repeated before the data counts as
 * missing. Rejects if the engine doesn't respond at all.
 */
export async function readIfExists<Data>(read: () => Promise<Data>, retries = 5): Promise<Data | undefined> {
  const shouldRetry = (failure: unknown) => !['', '404'].includes(getRejectionCode(failure))
  try {
    return await retry(read, { retries, delay: 2000, shouldRetry })
  } catch (failure) {
    if (getRejectionCode(failure)) return undefined
    throw failure
  }
}

/**
 * Creates an error for data that exists, but that the server can't find at the moment. The error is marked as
 * temporary, so the caller may repeat the request.
 */
export const createTemporaryError = (): RequestError => new RequestError('', '', true)

/**
 * Sends a POST request with its parameters in the URL instead of the body. The remote server expects this for
 * many requests.
 */
export const postWithQuery = <Data = void>(
  path: string,
  query: object,
  options?: RequestOptions,
): Promise<Data> => post<Data>(path, null, { ...options, params: query })

/**
 * Resolves to whether the server has changed anything. Some responses report success even if nothing was
 * changed. In this case, their data is empty or false.
 */
export const hasServerChangedData = async (response: Promise<unknown>): Promise<boolean> =>
  Boolean(await response)

/**
 * Throws an error if the data of a response has the wrong type. Otherwise, the caller could mistake the data
 * for an empty list, or for the id of a new entry.
 */
function expectType<Data>(data: Data, isExpected: (data: unknown) => boolean): Data {
  if (!data || isExpected(data)) return data
  const text = t('components.auth.serviceError')
  void message.error(text)
  throw new ReportedError(text)
}

/**
 * Resolves to the list in a response. If the list is empty, the server may send no data at all, and the
 * result is an empty array.
 */
export const resolveToList = async <Row>(response: Promise<Row[] | null>): Promise<Row[]> =>
  expectType(await response, Array.isArray) || []

export const resolveToPage = async <Row>(
  response: Promise<Partial<Paged<Row>> | null>,
): Promise<Paged<Row>> => ({
  records: [],
  total: 0,
  ...expectType(await response, isPlainObject),
})

/**
 * For requests that create something and return an object with its id: rejects if the response contains
 * another type of data.
 */
export const expectObject = async <Data extends object | null>(response: Promise<Data>): Promise<Data> =>
  expectType(await response, isPlainObject)
