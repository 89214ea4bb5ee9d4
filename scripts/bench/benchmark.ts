/**
 * Compares the speed of the client with something similar, the baseline. Both functions return milliseconds.
 * The ratio of the two times is about the same on every computer.
 */
export interface Benchmark {
  name: string
  /** The highest allowed ratio of the two measured times. Users don't notice a smaller difference. */
  limit: number
  measure: () => Promise<number>
  baseline: () => Promise<number>
}

/**
 * A size in kilobytes that must not exceed `limit`. Unlike a time, it doesn't depend on the speed of the
 * computer.
 */
export interface SizeLimit {
  name: string
  limit: number
  measure: () => Promise<number>
}
