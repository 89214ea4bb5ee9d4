let last = 0

/** Ids grow with time, also over restarts, and stay exact where a page reads one as a number. */
export function newId(): string {
  last = Math.max(last + 1, Date.now() * 1000)
  return String(last)
}
