import type { Page } from 'playwright'
import { openWindow } from './client.ts'

async function openPage(): Promise<Page> {
  const page = await openWindow()
  await page.goto('services.html')
  await page.waitForFunction(() => 'measurements' in window)
  return page
}

let page: Promise<Page> | undefined

/**
 * Returns the page that sends the requests for the benchmarks of the HTTP client and the WebSocket client.
 * All benchmarks share this page.
 */
export const openRequestBenchmarkPage = (): Promise<Page> => (page ??= openPage())
