import type { Bilingual } from './language'

interface FailureOptions {
  /**
   * Result code in the JSON response. The client handles some codes in a special way. For all other codes,
   * such as the default, it shows the error message to the user.
   */
  code?: string
  /**
   * HTTP status of the response. If a requested file can't be sent, this has to be an error status. Otherwise
   * the client would mistake the JSON response for the content of the file.
   */
  status?: number
}

/**
 * An error that a request handler throws on purpose. The server sends the message and the code of this error
 * to the client as JSON.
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
