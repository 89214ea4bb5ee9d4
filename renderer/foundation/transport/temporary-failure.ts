import { RequestError } from './request-error'

/** Returns whether a failed request may succeed if it is repeated later. */
export const isTemporaryFailure = (failure: unknown) => failure instanceof RequestError && failure.isTemporary

/**
 * Waits for a request that changes something on the server. If the response is lost, the server may have made
 * the change nevertheless. `wasChangeMade` then has to ask the server. Throws an error only if the change
 * wasn't made.
 */
export async function ignoreLostResponse(
  request: Promise<unknown>,
  wasChangeMade: () => Promise<boolean>,
): Promise<void> {
  try {
    await request
  } catch (failure) {
    if (!isTemporaryFailure(failure) || !(await wasChangeMade())) throw failure
  }
}
