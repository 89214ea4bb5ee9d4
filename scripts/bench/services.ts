import type { Page } from 'playwright'
import { openWindow } from './client.ts'

async function open(): Promise<Page> {
  const page = await openWindow()
  await page.goto('services.html')
  await page.waitForFunction(() => 'measurements' in window)
  return page
}

let page: Promise<Page> | undefined

/** The page from which the services are called. */
export const openServices = () => (page ??= open())
