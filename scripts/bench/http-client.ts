/*
 * Compares the time of 1,000 requests through the HTTP client with bare fetch, both measured by
 * functions inside the benchmark page.
 */
import type { Benchmark } from './benchmark.ts'
import { openRequestBenchmarkPage } from './services.ts'

export const httpClient: Benchmark = {
  name: '1,000 requests through the HTTP client / bare fetch',
  limit: 1.5,
  measure: async () => (await openRequestBenchmarkPage()).evaluate(() => window.measurements.httpClient()),
  baseline: async () => (await openRequestBenchmarkPage()).evaluate(() => window.measurements.fetch()),
}
