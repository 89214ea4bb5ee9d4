import { dropNulls } from '@/foundation/helpers/drop-nulls'
import type { Paged, RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'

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

/**
 * A request answers the data of its envelope, in which no field is null; one that fails rejects as the HTTP client
 * does.
 */
export const get = async <Data = void>(path: string, query?: object | null, options?: RequestOptions) =>
  dropNulls((await http_default.get<Data>(path, query, options)).data)

export const post = async <Data = void>(path: string, body?: object | null, options?: RequestOptions) =>
  dropNulls((await http_default.post<Data>(path, body, options)).data)

/** Many requests of the console carry everything in the query, and no body. */
export const postQuery = <Data = void>(path: string, query: object, options?: RequestOptions) =>
  post<Data>(path, null, { ...options, params: query })

/** Some writes answer with success also when nothing was done; only their data tells. */
export const wasDone = async (answer: Promise<unknown>) => Boolean(await answer)

/** The services leave the data out where a list is empty. */
export const orNoRows = async <Row>(answer: Promise<Row[] | null>) => (await answer) || []

export const orEmptyPage = async <Row>(answer: Promise<Partial<Paged<Row>> | null>): Promise<Paged<Row>> => ({
  records: [],
  total: 0,
  ...(await answer),
})
