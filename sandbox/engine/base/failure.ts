import type { Bilingual } from './language'

interface FailureOptions {
  /**
   * Result code in the JSON response. The client has lists of codes with a special meaning. For any other
   * code, such as the default, the client shows the message to the user.
   */
  code?: string
  /**
   * HTTP status. Requests for a file need an error status, because the client would otherwise take the JSON
   * response for the content of the file.
   */
  status?: number
}

/**
 * An error that a request handler throws on purpose. The service sends its message and code to the client as
 * JSON.
 */
export class Failure extends Error {
  readonly code: string
  readonly status: number

  constructor(
    readonly text: string | Bilingual,
    { code = '400', status = 200 }: FailureOptions = {},
  ) {
    super(typeof text === 'string' ? text : text['en-US'])
    this.code = code
    this.status = status
  }
}
