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

/** Measures a size in kilobytes, which must not exceed a limit. The size is the same on every computer. */
export interface SizeLimit {
  name: string
  limit: number
  measure: () => Promise<number>
}
