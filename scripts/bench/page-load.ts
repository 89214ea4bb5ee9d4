import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright'
import { openWindow } from './client.ts'

/** The address of a page, and a selector for the element for which users wait on this page. */
export interface Screen {
  address: string
  awaited: string
  stored?: Record<string, string>
}

/**
 * Opens a page. Resolves to this page, and to the milliseconds from the start of loading until the awaited
 * element was visible.
 */
async function load({ address, awaited, stored }: Screen): Promise<{ page: Page; time: number }> {
  const page = await openWindow(stored)
  await page.goto(address, { waitUntil: 'commit' })
  const shown = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.checkVisibility() && performance.now(),
    awaited,
  )
  return { page, time: Number(await shown.jsonValue()) }
}

export async function measureLoadTime(screen: Screen): Promise<number> {
  const { page, time } = await load(screen)
  await page.context().close()
  return time
}

/**
 * Returns the compressed size, in kilobytes, of all scripts that are loaded before the awaited element is
 * visible.
 */
export async function measureScriptSize(screen: Screen): Promise<number> {
  const { page } = await load(screen)
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  await page.context().close()
  let size = 0
  for (const address of loaded.filter((name) => name.endsWith('.js'))) {
    size += gzipSync(await (await fetch(address)).arrayBuffer()).length
  }
  return size / 1024
}
