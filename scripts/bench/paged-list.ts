import { join } from 'node:path'
import { chromium, type Page } from 'playwright'
import { build, preview } from 'vite'
import type { Benchmark } from '../bench.ts'
import { findChromium } from '../chromium.mjs'
import { root } from '../layout.ts'

/** Opens the component kit's page as it is built for users of the pages, not the development server's. */
async function openKit(): Promise<Page> {
  const config = { configFile: join(root, 'vite.config.ts'), mode: 'kit', logLevel: 'error' } as const
  await build(config)
  const server = await preview(config)
  const browser = await chromium.launch({ executablePath: findChromium() })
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
