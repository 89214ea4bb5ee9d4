/**
 * Detects responses that arrive too late, because a newer request was started in the meantime. Call the
 * returned function when a request starts. The result is a second function, which returns whether this
 * request is still the newest one.
 */
export function createLatestRequestCheck() {
  let newestId = 0
  return () => {
    const id = ++newestId
    return () => id === newestId
  }
}
