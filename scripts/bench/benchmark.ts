/**
 * A benchmark that compares the client with something similar. Both functions return milliseconds. The ratio
 * of the two times is about the same on every computer.
 */
export interface Benchmark {
  name: string
  /** The highest ratio that is allowed. Users don't notice a smaller difference. */
  limit: number
  measure: () => Promise<number>
  baseline: () => Promise<number>
}

/**
 * A benchmark for a size in kilobytes, which must not exceed a limit. The size is the same on every computer.
 */
export interface SizeLimit {
  name: string
  limit: number
  measure: () => Promise<number>
}
