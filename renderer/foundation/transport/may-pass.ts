import { RequestError } from './request-error'

/** Whether what has failed may succeed later. */
export const mayPass = (failure: unknown) => failure instanceof RequestError && failure.mayPass

/** For a request whose answer alone may be lost: then only the service itself tells whether it was done. */
export async function orArrived(
  request: Promise<unknown>,
  hasArrived: () => Promise<boolean>,
): Promise<void> {
  try {
    await request
  } catch (failure) {
    if (!mayPass(failure) || !(await hasArrived())) throw failure
  }
}
