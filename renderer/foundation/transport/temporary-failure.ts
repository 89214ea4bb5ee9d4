import { RequestError } from './request-error'

/** Returns whether a failed request may succeed if it is repeated later. */
export const isTemporaryFailure = (failure: unknown) => failure instanceof RequestError && failure.isTemporary

/**
 * Waits for a request that changes something. If the service doesn't respond, the change may have been made
 * nevertheless: `hasArrived` then has to ask the service. The function only fails if the change wasn't made.
 */
export async function ignoreLostResponse(
  request: Promise<unknown>,
  hasArrived: () => Promise<boolean>,
): Promise<void> {
  try {
    await request
  } catch (failure) {
    if (!isTemporaryFailure(failure) || !(await hasArrived())) throw failure
  }
}
