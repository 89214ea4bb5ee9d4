/**
 * Helps to ignore the response to an old request if a newer request was started before the response arrived.
 * Call the returned function when a request starts. This call returns a second function: call that one when
 * the response arrives. It returns whether no newer request was started.
 */
export function createLatestRequestCheck() {
  let newestId = 0
  return () => {
    const id = ++newestId
    return () => id === newestId
  }
}
