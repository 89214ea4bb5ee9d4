import { RequestError } from './request-error'

/** Whether what has failed may succeed later. */
export const mayPass = (failure: unknown) => failure instanceof RequestError && failure.mayPass
