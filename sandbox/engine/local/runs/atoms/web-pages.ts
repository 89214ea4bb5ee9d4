import { setTimeout as sleep } from 'node:timers/promises'
import { isPlainObject, noop } from 'es-toolkit'
import type { Page } from 'playwright'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { NO_DESKTOP } from '../../picker/desktop-samples'
import { parseElementDescription } from '../../picker/given-element'
import { removeQuery } from '../../picker/sandbox-browser'
import type { ResolvePathValue } from '../../picker/web-path'
import { evaluateParameter } from '../interpreter/evaluate'
import type { Step } from '../interpreter/step'
import { asText } from '../interpreter/values'

const LOOK_AGAIN_MS = 100

interface RunTabs {
  /**
   * The web pages that the robot has used, in the order of their first use. If a variable of the robot
   * contains a web page, it stores the number of the page in this list, starting with 1.
   */
  pages: Page[]
  /** Tabs that were already open when the robot used the browser for the first time in this run. */
  left: Page[]
}

const runs = new WeakMap<AbortSignal, RunTabs>()

async function tabsOf({ host }: Step): Promise<RunTabs> {
  const tabs = runs.get(host.signal) ?? { pages: [], left: await host.browser.tabs() }
  runs.set(host.signal, tabs)
  return tabs
}

export async function openWebPage(step: Step, address: string): Promise<{ page: number; url: string }> {
  const { browser } = step.host
  const { pages } = await tabsOf(step)
  // If an earlier run has left this web page open, use its tab again. Otherwise, each run would open more
  // tabs.
  const oldTab = (await browser.tabs()).find((tab) => tab.url() === address && !pages.includes(tab))
  return { page: pages.push(await browser.open(address, oldTab)), url: address }
}

/**
 * Returns the tab that displays the web page of the element. This can also be a tab that a click of the robot
 * has opened. If there is no such tab, returns the newest tab of this run.
 */
async function currentPage(step: Step, elementUrl: string): Promise<Page | undefined> {
  const { pages, left } = await tabsOf(step)
  const open = pages.filter((page) => !page.isClosed()).reverse()
  const [last] = open
  if (!last || last.url() === elementUrl) return last
  const opened = (await step.host.browser.tabs()).filter((tab) => ![...left, ...pages].includes(tab))
  return [...opened, ...open].find((tab) => removeQuery(tab.url()) === removeQuery(elementUrl)) ?? last
}

/**
 * Clicks an element of a web page. If the click opens a new tab, waits until the tab is open, because the
 * next action of the flow may need it.
 */
export async function clickAndWaitForTab(
  page: Page,
  timeoutMs: number,
  click: () => Promise<void>,
): Promise<void> {
  const cdp = await page.context().newCDPSession(page)
  let isOpening = false
  cdp.once('Page.windowOpen', () => (isOpening = true))
  await cdp.send('Page.enable')
  const opened = page.waitForEvent('popup', { timeout: timeoutMs }).catch(noop)
  try {
    await click()
    if (isOpening) await opened
  } finally {
    // Detaching fails if the click has closed the web page. Ignore this error.
    await cdp.detach().catch(noop)
  }
}

/**
 * Returns the web page on which an action of the flow works. If the user hasn't chosen a page in the action's
 * settings, this is the current page of the run. If the run has no page yet, it is the page on which the
 * element was selected, with the address `pageAddress`.
 */
export async function findWebPage(step: Step, pageAddress = ''): Promise<Page> {
  const { browser } = step.host
  const { pages } = await tabsOf(step)
  const named = await step.value('browser_obj')
  let page = named ? isPlainObject(named) && pages[named.page - 1] : await currentPage(step, pageAddress)
  if (!named && !page) page = pageAddress ? await browser.showAt(pageAddress) : (await browser.tabs())[0]
  if (!page || page.isClosed()) throw new Failure(t('网页没有打开，或已被关闭', 'The web page is not open'))
  // Remember this tab, because the next actions of the flow use it too, even after it has loaded another
  // address.
  if (!pages.includes(page)) pages.push(page)
  return page
}

/**
 * Finds the element that the user has chosen in a parameter of an action. In a loop over similar elements,
 * the parameter also contains the position of the current element.
 */
export async function findChosenElement(step: Step, parameterKey: string) {
  const named = await step.value(parameterKey)
  const reference = isPlainObject(named) ? named : {}
  const stored = step.host.elements.find(({ id }) => id === reference.elementId)
  if (!stored) throw new Failure(t('没有选择元素，或它已被删除', 'No element is chosen, or it is gone'))
  const { type, path } = parseElementDescription(stored.elementData)
  if (type !== 'web') throw new Failure(NO_DESKTOP)
  const read: ResolvePathValue = async (value) => asText(await evaluateParameter(step.scope, value))
  const { name } = stored
  const missing = new Failure(t(`网页上找不到“${name}”`, `"${name}" was not found on the page`))
  return { reference, path, read, missing, index: Number(reference.position ?? 1) - 1 }
}

/** Calls `search` repeatedly, until it finds something or the time limit of the action is over. */
export async function retryUntilFound<Found>(
  step: Step,
  search: () => Promise<Found>,
): Promise<Found | undefined> {
  const deadline = Date.now() + (await step.number('element_timeout', 10)) * 1000
  for (;;) {
    const found = await search().catch((error: unknown) => {
      // These errors only mean that the browser is loading another page at the moment. Try again.
      if (!/context was destroyed|frame was detached|cannot find context/i.test(String(error))) throw error
      return undefined
    })
    if (found || Date.now() >= deadline) return found
    await sleep(LOOK_AGAIN_MS, undefined, { signal: step.host.signal })
  }
}
