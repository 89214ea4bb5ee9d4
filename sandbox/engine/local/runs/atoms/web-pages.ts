import { setTimeout as sleep } from 'node:timers/promises'
import { isPlainObject, noop } from 'es-toolkit'
import type { Page } from 'playwright'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { NO_DESKTOP } from '../../picker/desktop-samples'
import { elementIn } from '../../picker/given-element'
import { withoutQuery } from '../../picker/sandbox-browser'
import type { ReadValue } from '../../picker/web-path'
import { evaluate } from '../interpreter/evaluate'
import type { Step } from '../interpreter/step'
import { asText } from '../interpreter/values'

const LOOK_AGAIN_MS = 100

interface RunTabs {
  /** In the order in which the run and its components came to them. A variable holds a page by its number here. */
  pages: Page[]
  /** What was open before. */
  left: Page[]
}

const runs = new WeakMap<AbortSignal, RunTabs>()

async function tabsOf({ host }: Step): Promise<RunTabs> {
  const tabs = runs.get(host.signal) ?? { pages: [], left: await host.browser.tabs() }
  runs.set(host.signal, tabs)
  return tabs
}

export async function openPage(step: Step, address: string) {
  const { browser } = step.host
  const { pages } = await tabsOf(step)
  // Pages stay open after a run; the next one takes them over, or they would pile up.
  const left = (await browser.tabs()).find((tab) => tab.url() === address && !pages.includes(tab))
  return { page: pages.push(await browser.open(address, left)), url: address }
}

/** The tab where an element was picked, which may be one that a click has opened; else the one that the run came to last. */
async function currentPage(step: Step, pickedAt: string): Promise<Page | undefined> {
  const { pages, left } = await tabsOf(step)
  const open = pages.filter((page) => !page.isClosed()).reverse()
  const [last] = open
  if (!last || last.url() === pickedAt) return last
  const opened = (await step.host.browser.tabs()).filter((tab) => ![...left, ...pages].includes(tab))
  return [...opened, ...open].find((tab) => withoutQuery(tab.url()) === withoutQuery(pickedAt)) ?? last
}

/** Clicks, and waits for the tab that this opens: what the next step is meant for may stand there. */
export async function clickThrough(page: Page, timeout: number, click: () => Promise<void>): Promise<void> {
  const cdp = await page.context().newCDPSession(page)
  let isOpening = false
  cdp.once('Page.windowOpen', () => (isOpening = true))
  await cdp.send('Page.enable')
  const opened = page.waitForEvent('popup', { timeout }).catch(noop)
  try {
    await click()
    if (isOpening) await opened
  } finally {
    // The click may have closed the page.
    await cdp.detach().catch(noop)
  }
}

/** The page that the step names, else the current one, else the one at the address where its element was picked. */
export async function pageOf(step: Step, pickedAt = ''): Promise<Page> {
  const { browser } = step.host
  const { pages } = await tabsOf(step)
  const named = await step.value('browser_obj')
  let page = named ? isPlainObject(named) && pages[named.page - 1] : await currentPage(step, pickedAt)
  if (!named && !page) page = pickedAt ? await browser.showAt(pickedAt) : (await browser.tabs())[0]
  if (!page || page.isClosed()) throw new Failure(t('网页没有打开，或已被关闭', 'The web page is not open'))
  // The steps that follow stay in this tab, wherever it goes.
  if (!pages.includes(page)) pages.push(page)
  return page
}

/** The library's element that a field names. One of several similar elements comes with its position. */
export async function elementOf(step: Step, key: string) {
  const named = await step.value(key)
  const reference = isPlainObject(named) ? named : {}
  const stored = step.host.elements.find(({ id }) => id === reference.elementId)
  if (!stored) throw new Failure(t('没有选择元素，或它已被删除', 'No element is chosen, or it is gone'))
  const { type, path } = elementIn(stored.elementData)
  if (type !== 'web') throw new Failure(NO_DESKTOP)
  const read: ReadValue = async (value) => asText(await evaluate(step.scope, value))
  const { name } = stored
  const missing = new Failure(t(`网页上找不到“${name}”`, `"${name}" was not found on the page`))
  return { reference, path, read, missing, index: Number(reference.position ?? 1) - 1 }
}

/** Looks until there is something or the step's time is over. */
export async function patiently<Found>(step: Step, look: () => Promise<Found>): Promise<Found | undefined> {
  const limit = Date.now() + (await step.number('element_timeout', 10)) * 1000
  for (;;) {
    const found = await look().catch((error: unknown) => {
      // The page is on its way to the next one.
      if (!/context was destroyed|frame was detached|cannot find context/i.test(String(error))) throw error
      return undefined
    })
    if (found || Date.now() >= limit) return found
    await sleep(LOOK_AGAIN_MS, undefined, { signal: step.host.signal })
  }
}
