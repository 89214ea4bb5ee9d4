/**
 * Returns a function that sends requests one after another. Without this queue, the service might process an
 * older request last and overwrite the newer data.
 */
export function createRequestQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return <Data>(request: () => Promise<Data>): Promise<Data> => {
    const response = last.then(request)
    last = response.catch(() => undefined)
    return response
  }
}
