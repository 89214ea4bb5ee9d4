import { isAxiosError } from 'axios'
import { isPlainObject } from 'es-toolkit'
import { ReportedError } from '../page/failures'

/**
 * The error with which failed requests reject. `message` is the message of the service, if there is one. The
 * HTTP client has already shown this message to the user, unless the calling code does this itself.
 */
export class RequestError extends ReportedError {
  constructor(
    message: string,
    /** The result code with which the service has rejected the request. Empty if there was no such code. */
    readonly code: string,
    /** Whether the request may succeed later. False if the service has processed and rejected it. */
    readonly isTemporary: boolean,
    /** The HTTP status of the response, if this status reports a failure. */
    readonly httpStatus?: number,
  ) {
    super(message)
  }
}

/**
 * Converts whatever the HTTP client rejects with into a `RequestError`. The new error contains nothing of the
 * request, because requests may include passwords, and errors are logged. Programming errors are returned
 * unchanged.
 */
export function toRequestError(failure: unknown): unknown {
  if (isAxiosError(failure)) {
    const status = failure.response?.status
    return new RequestError(failure.message, '', !status || status >= 500, status)
  }
  if (!isPlainObject(failure)) return failure
  // If the result code says that the service itself has failed, `failure` is the whole HTTP response.
  // Otherwise it is only the JSON object in the response.
  const hasServiceFailed = 'config' in failure
  const { code, message, msg } = hasServiceFailed ? failure.data : failure
  return new RequestError(String(message || msg || ''), String(code ?? ''), hasServiceFailed)
}
