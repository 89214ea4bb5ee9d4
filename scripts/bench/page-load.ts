import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright'
import { openWindow } from './client.ts'

/** A page, and the element that users wait for there. */
export interface Screen {
  address: string
  awaited: string
  stored?: Record<string, string>
}

/** Opens a page; answers it with the milliseconds until the element was there, by the page's own clock. */
async function load({ address, awaited, stored }: Screen): Promise<{ page: Page; time: number }> {
  const page = await openWindow(stored)
  await page.goto(address, { waitUntil: 'commit' })
  const shown = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.checkVisibility() && performance.now(),
    awaited,
  )
  return { page, time: Number(await shown.jsonValue()) }
}

export async function timeToShow(screen: Screen): Promise<number> {
  const { page, time } = await load(screen)
  await page.context().close()
  return time
}

/** Kilobytes of the scripts that had to come before the element could be shown, compressed. */
export async function scriptSize(screen: Screen): Promise<number> {
  const { page } = await load(screen)
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  await page.context().close()
  let size = 0
  for (const address of loaded.filter((name) => name.endsWith('.js'))) {
    size += gzipSync(await (await fetch(address)).arrayBuffer()).length
  }
  return size / 1024
}
