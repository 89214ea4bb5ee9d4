import { setTimeout as sleep } from 'node:timers/promises'
import { isPlainObject, noop } from 'es-toolkit'
import type { Page } from 'playwright'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { NO_DESKTOP } from '../../picker/desktop-samples'
import { parseElement } from '../../picker/given-element'
import { removeQuery } from '../../picker/sandbox-browser'
import type { ReadValue } from '../../picker/web-path'
import { evaluateParameter } from '../interpreter/evaluate'
import type { Step } from '../interpreter/step'
import { asText } from '../interpreter/values'

const LOOK_AGAIN_MS = 100

interface RunTabs {
  /**
   * The web pages that the robot and its components have used, in this order. A variable that contains a web
   * page stores its number in this list, starting with 1.
   */
  pages: Page[]
  /** Tabs that were already open when the robot used the browser for the first time. */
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
  // Web pages stay open after a run. Use them again, because each run would otherwise open more tabs.
  const oldTab = (await browser.tabs()).find((tab) => tab.url() === address && !pages.includes(tab))
  return { page: pages.push(await browser.open(address, oldTab)), url: address }
}

/**
 * Returns the tab that shows the address `pickedAt`, at which an element was picked. This can be a tab that a
 * click has opened. If there is no such tab, returns the tab that the run has opened last.
 */
async function currentPage(step: Step, pickedAt: string): Promise<Page | undefined> {
  const { pages, left } = await tabsOf(step)
  const open = pages.filter((page) => !page.isClosed()).reverse()
  const [last] = open
  if (!last || last.url() === pickedAt) return last
  const opened = (await step.host.browser.tabs()).filter((tab) => ![...left, ...pages].includes(tab))
  return [...opened, ...open].find((tab) => removeQuery(tab.url()) === removeQuery(pickedAt)) ?? last
}

/**
 * Clicks an element. If the click opens a new tab, waits until the tab is open, because the next atom may
 * need it.
 */
export async function clickAndWaitForTab(
  page: Page,
  timeout: number,
  click: () => Promise<void>,
): Promise<void> {
  const cdp = await page.context().newCDPSession(page)
  let isOpening = false
  cdp.once('Page.windowOpen', () => (isOpening = true))
  await cdp.send('Page.enable')
  const opened = page.waitForEvent('popup', { timeout }).catch(noop)
  try {
    await click()
    if (isOpening) await opened
  } finally {
    // This fails if the click has closed the web page.
    await cdp.detach().catch(noop)
  }
}

/**
 * Returns the web page on which an atom works. This is the page that the user has chosen in the atom, or else
 * the current page of the run, or else the page on which the atom's element was picked.
 */
export async function findWebPage(step: Step, pickedAt = ''): Promise<Page> {
  const { browser } = step.host
  const { pages } = await tabsOf(step)
  const named = await step.value('browser_obj')
  let page = named ? isPlainObject(named) && pages[named.page - 1] : await currentPage(step, pickedAt)
  if (!named && !page) page = pickedAt ? await browser.showAt(pickedAt) : (await browser.tabs())[0]
  if (!page || page.isClosed()) throw new Failure(t('网页没有打开，或已被关闭', 'The web page is not open'))
  // Remember this tab. The next atoms use it too, even after it has loaded another address.
  if (!pages.includes(page)) pages.push(page)
  return page
}

/**
 * Finds the element that the user has chosen in a parameter of the atom. In a loop over similar elements, the
 * parameter also contains the position of the current element.
 */
export async function findChosenElement(step: Step, key: string) {
  const named = await step.value(key)
  const reference = isPlainObject(named) ? named : {}
  const stored = step.host.elements.find(({ id }) => id === reference.elementId)
  if (!stored) throw new Failure(t('没有选择元素，或它已被删除', 'No element is chosen, or it is gone'))
  const { type, path } = parseElement(stored.elementData)
  if (type !== 'web') throw new Failure(NO_DESKTOP)
  const read: ReadValue = async (value) => asText(await evaluateParameter(step.scope, value))
  const { name } = stored
  const missing = new Failure(t(`网页上找不到“${name}”`, `"${name}" was not found on the page`))
  return { reference, path, read, missing, index: Number(reference.position ?? 1) - 1 }
}

/** Calls `look` again and again, until it finds something or the time limit of the atom is over. */
export async function retryUntilFound<Found>(
  step: Step,
  look: () => Promise<Found>,
): Promise<Found | undefined> {
  const deadline = Date.now() + (await step.number('element_timeout', 10)) * 1000
  for (;;) {
    const found = await look().catch((error: unknown) => {
      // These errors mean that the browser is just loading the next page. Try again.
      if (!/context was destroyed|frame was detached|cannot find context/i.test(String(error))) throw error
      return undefined
    })
    if (found || Date.now() >= deadline) return found
    await sleep(LOOK_AGAIN_MS, undefined, { signal: step.host.signal })
  }
}
