import { dropNulls } from '@/foundation/helpers/drop-nulls'
import { t } from '@/foundation/i18n/i18n'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import type { ApiResponse, Paged, RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { mayPass } from '@/foundation/transport/may-pass'
import { RequestError, requestErrorOf } from '@/foundation/transport/request-error'
import { isPlainObject, retry } from 'es-toolkit'

/** The caller tells the user about a failure itself. */
export const quiet = { toast: false }
export const noTimeout = { timeout: 0 }
export const longTransfer = { timeout: 5_000_000 }

/** What the list table sends with every page that it asks for. */
export interface PageQuery {
  pageNo: number
  pageSize: number
  sortBy?: string
  sortType?: string
}

/** One that fails rejects with a `RequestError`. */
export const envelopeOf = <Data>(request: Promise<ApiResponse<Data>>) =>
  request.catch((failure): never => {
    throw requestErrorOf(failure)
  })

/** A request answers the data of its envelope, in which no field is null. */
export const dataOf = async <Data>(request: Promise<ApiResponse<Data>>) =>
  dropNulls((await envelopeOf(request)).data)

export const get = <Data = void>(path: string, query?: object | null, options?: RequestOptions) =>
  dataOf(http_default.get<Data>(path, query, options))

export const post = <Data = void>(path: string, body?: object | null, options?: RequestOptions) =>
  dataOf(http_default.post<Data>(path, body, options))

/** For what the engine must hear: one that has only just started may answer a little later. */
export const patiently = <Data>(request: () => Promise<Data>) =>
  retry(request, { retries: 5, delay: 2000, shouldRetry: mayPass })

/** There is no service yet that could say anything about what was asked for. */
const NO_SERVICE = ['502', '503', '504']

/** The code or status of a refusal; empty for silence, and where the session has run out. */
export function refusalOf(failure: unknown): string {
  if (!(failure instanceof RequestError)) return ''
  const { code, httpStatus = '' } = failure
  if (code) return RELOGIN_CODES.includes(code) ? '' : code
  return NO_SERVICE.includes(String(httpStatus)) ? '' : String(httpStatus)
}

/**
 * Reads what may not exist yet, and answers nothing then. An engine may refuse that, but for a moment also what does
 * exist: only a refusal that lasts tells. Silence tells nothing, and fails.
 */
export async function readIfAny<Data>(read: () => Promise<Data>, retries = 5): Promise<Data | undefined> {
  const shouldRetry = (failure: unknown) => !['', '404'].includes(refusalOf(failure))
  try {
    return await retry(read, { retries, delay: 2000, shouldRetry })
  } catch (failure) {
    if (refusalOf(failure)) return undefined
    throw failure
  }
}

/** For what must exist: a refusal that lasts tells no more of it than silence. */
export const unanswered = () => new RequestError('', '', true)

/** Many requests of the console carry everything in the query, and no body. */
export const postQuery = <Data = void>(path: string, query: object, options?: RequestOptions) =>
  post<Data>(path, null, { ...options, params: query })

/** Some writes answer with success also when nothing was done; only their data tells. */
export const wasDone = async (answer: Promise<unknown>) => Boolean(await answer)

/** Data of another kind than is due would pass for an empty list, or for something that was created. */
function expectKind<Data>(data: Data, isDue: (data: unknown) => boolean): Data {
  if (!data || isDue(data)) return data
  const text = t('components.auth.serviceError')
  void message.error(text)
  throw new ToldError(text)
}

/** The services leave the data out where a list is empty. */
export const orNoRows = async <Row>(answer: Promise<Row[] | null>) =>
  expectKind(await answer, Array.isArray) || []

export const orEmptyPage = async <Row>(answer: Promise<Partial<Paged<Row>> | null>): Promise<Paged<Row>> => ({
  records: [],
  total: 0,
  ...expectKind(await answer, isPlainObject),
})

/** For what answers the id of something new. */
export const asRecord = async <Data extends object | null>(answer: Promise<Data>) =>
  expectKind(await answer, isPlainObject)
