let last = 0

/**
 * Returns a unique id. Newer ids are greater than older ones, even after a restart. Ids are small enough to
 * be exact as JavaScript numbers.
 */
export function newId(): string {
  last = Math.max(last + 1, Date.now() * 1000)
  return String(last)
}
