import { isAxiosError } from 'axios'
import { isPlainObject } from 'es-toolkit'
import { ReportedError } from '../page/failures'

/**
 * The error with which failed requests reject. `message` is the error message of the server, if there is one.
 * The HTTP client has already shown this message to the user, unless the option `toast` was false.
 */
export class RequestError extends ReportedError {
  constructor(
    message: string,
    /** The result code in the response of the server. Empty if there was no such code. */
    readonly code: string,
    /**
     * Whether the same request may succeed later, for example because the server wasn't available. False if
     * the server has rejected the request.
     */
    readonly isTemporary: boolean,
    /** The HTTP status of the response, if this status reports a failure. */
    readonly httpStatus?: number,
  ) {
    super(message)
  }
}

/**
 * Converts a failure of the HTTP client into a `RequestError`. The original error contains the whole request,
 * which may include a password, and errors are written to the log. Programming errors are returned unchanged.
 */
export function toRequestError(failure: unknown): unknown {
  if (isAxiosError(failure)) {
    const status = failure.response?.status
    return new RequestError(failure.message, '', !status || status >= 500, status)
  }
  if (!isPlainObject(failure)) return failure
  // If the server itself has failed, `failure` is the whole HTTP response, and has a field `config`.
  // Otherwise `failure` is only the JSON object in the response.
  const hasServiceFailed = 'config' in failure
  const { code, message, msg } = hasServiceFailed ? failure.data : failure
  return new RequestError(String(message || msg || ''), String(code ?? ''), hasServiceFailed)
}
