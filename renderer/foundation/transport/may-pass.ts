import { isAxiosError } from 'axios'

/** Whether a request that has failed may succeed later. What the service has judged, it will refuse again. */
export function mayPass(failure: unknown): boolean {
  if (isAxiosError(failure)) return !failure.response || failure.response.status >= 500
  // The HTTP client hands on the whole answer of a service that broke down, and of a refusal only the envelope.
  return typeof failure === 'object' && failure !== null && 'config' in failure
}
