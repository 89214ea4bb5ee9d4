/** Two ways to do something comparable on this machine, in milliseconds; their ratio holds on any other. */
export interface Benchmark {
  name: string
  /** The highest ratio that users don't notice. */
  limit: number
  measure: () => Promise<number>
  baseline: () => Promise<number>
}

/** What may grow up to a limit, in kilobytes; the same on every machine. */
export interface Budget {
  name: string
  limit: number
  measure: () => Promise<number>
}
