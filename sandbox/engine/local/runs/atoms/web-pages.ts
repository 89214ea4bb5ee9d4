import { setTimeout as sleep } from 'node:timers/promises'
import { isPlainObject } from 'es-toolkit'
import type { Page } from 'playwright'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { NO_DESKTOP } from '../../picker/desktop-samples'
import { elementIn } from '../../picker/given-element'
import type { ReadValue } from '../../picker/web-path'
import { evaluate } from '../interpreter/evaluate'
import type { Step } from '../interpreter/step'
import { asText } from '../interpreter/values'

const LOOK_AGAIN_MS = 100

/** The pages that a run and its components have opened. A variable holds a page by its number in this list. */
const opened = new WeakMap<AbortSignal, Page[]>()

export async function openPage({ host }: Step, address: string) {
  const pages = opened.get(host.signal) ?? []
  // Pages stay open after a run; the next one takes them over, or they would pile up.
  const left = (await host.browser.tabs()).find((tab) => tab.url() === address && !pages.includes(tab))
  opened.set(host.signal, [...pages, await host.browser.open(address, left)])
  return { page: pages.length + 1, url: address }
}

/** The page that the step names, else the one opened last, else the one at the address where its element was picked. */
export async function pageOf(step: Step, pickedAt?: string): Promise<Page> {
  const { host } = step
  const named = await step.value('browser_obj')
  const pages = opened.get(host.signal) ?? []
  let page = named ? isPlainObject(named) && pages[named.page - 1] : pages.findLast((one) => !one.isClosed())
  if (!named && !page) {
    page = pickedAt ? await host.browser.showAt(pickedAt) : (await host.browser.tabs())[0]
    // The steps that follow stay in this tab, wherever it goes.
    if (page) opened.set(host.signal, [...pages, page])
  }
  if (!page || page.isClosed()) throw new Failure(t('网页没有打开，或已被关闭', 'The web page is not open'))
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
