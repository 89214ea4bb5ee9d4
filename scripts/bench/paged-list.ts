import { join } from 'node:path'
import type { Page } from 'playwright'
import { build, preview } from 'vite'
import type { Benchmark } from './benchmark.ts'
import { root } from '../paths.ts'
import { startSharedClient } from './client.ts'

/**
 * Opens the page that displays all UI components. This page is built in the same way as the pages of the
 * client, because the development server would be slower.
 */
async function openKit(): Promise<Page> {
  const config = { configFile: join(root, 'vite.config.ts'), mode: 'kit', logLevel: 'error' } as const
  await build(config)
  // The client's pages already use the configured port, so use the next free one.
  const server = await preview({ ...config, preview: { strictPort: false } })
  const { browser } = await startSharedClient()
  const page = await browser.newPage({ viewport: { width: 1280, height: 750 } })
  await page.goto(new URL('kit.html#Speed', server.resolvedUrls?.local[0]).href)
  return page
}

let kit: Promise<Page> | undefined

async function timeToAppear(list: string): Promise<number> {
  const page = await (kit ??= openKit())
  await page.getByRole('button', { name: list }).click()
  return Number(await page.locator('output:not(:empty)').innerText())
}

export const pagedList: Benchmark = {
  name: "100 rows in the paged list / in the kit's bare table",
  limit: 1.2,
  measure: () => timeToAppear('paged list'),
  baseline: () => timeToAppear('bare table'),
}
