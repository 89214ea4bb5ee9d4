/**
 * Returns a function that sends a request only after the previous request has ended. Otherwise the server
 * might process two requests in the wrong order, and newer data would be overwritten by older data.
 */
export function createRequestQueue(): <Data>(request: () => Promise<Data>) => Promise<Data> {
  let last: Promise<unknown> = Promise.resolve()
  return <Data>(request: () => Promise<Data>): Promise<Data> => {
    const response = last.then(request)
    last = response.catch(() => undefined)
    return response
  }
}
