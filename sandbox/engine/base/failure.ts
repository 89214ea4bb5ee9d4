import type { Bilingual } from './language'

interface FailureOptions {
  /** Any code outside the pages' own lists shows the message and fails the request. */
  code?: string
  /** For answers that are read as a file's content, where an envelope would pass for it. */
  status?: number
}

/** Thrown by a handler, answered as an envelope. */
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
