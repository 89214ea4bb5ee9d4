import type { Benchmark } from './row.ts'
import { openServices } from './services.ts'

export const httpClient: Benchmark = {
  name: '1,000 requests through the HTTP client / bare fetch',
  limit: 1.5,
  measure: async () => (await openServices()).evaluate(() => window.measurements.httpClient()),
  baseline: async () => (await openServices()).evaluate(() => window.measurements.fetch()),
}
