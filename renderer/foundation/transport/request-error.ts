import { isAxiosError } from 'axios'
import { isPlainObject } from 'es-toolkit'
import { ToldError } from '../page/failures'

/**
 * Why a request has failed; its message is what the service says, if it says anything. The HTTP client has told the
 * user, or the caller does, who asked quietly.
 */
export class RequestError extends ToldError {
  constructor(
    message: string,
    /** The code of a refusal; empty where none has come. */
    readonly code: string,
    /** Whether the request may succeed later. What the service has judged, it will refuse again. */
    readonly mayPass: boolean,
    /** That of an answer whose status is a failure. */
    readonly httpStatus?: number,
  ) {
    super(message)
  }
}

/**
 * The one error for whatever the HTTP client rejects with. It holds nothing of the request, which may carry a password
 * and would be logged. A fault of the client's own stays what it is.
 */
export function requestErrorOf(failure: unknown): unknown {
  if (isAxiosError(failure)) {
    const status = failure.response?.status
    return new RequestError(failure.message, '', !status || status >= 500, status)
  }
  if (!isPlainObject(failure)) return failure
  // For the codes of a service that broke down, it is the whole answer, with the envelope inside.
  const isBroken = 'config' in failure
  const { code, message, msg } = isBroken ? failure.data : failure
  return new RequestError(String(message || msg || ''), String(code ?? ''), isBroken)
}
