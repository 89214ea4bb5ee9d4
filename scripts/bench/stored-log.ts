/*
 * Compares how long a log of 10,000 lines takes to appear in the client's log viewer and in a bare
 * data grid. `openWithLog` answers the log request itself, so both get the same entries. Each side
 * then finds the element that opens the log, and `timeToLastLine` clicks it, measures and closes
 * the window.
 */
import type { Locator, Page } from 'playwright'
import { openWindow, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

const LINES = 10_000
const lineText = (line: number) => `This is line ${line}`

async function openWithLog(address: string): Promise<Page> {
  const page = await openWindow({ ...(await signInDemoAccount()), i18nextLng: 'en-US' })
  const entries = Array.from({ length: LINES }, (_, index) => ({
    event_time: 1_700_000_000 + index,
    data: { log_level: 'info', process: 'Main', line: 1, msg_str: lineText(index + 1) },
  }))
  const json = { code: '000000', data: JSON.stringify(entries) }
  await page.route('**/api/robot/robot-record/log', (route) => route.fulfill({ json }))
  await page.goto(address)
  return page
}

/** Measures how many milliseconds it takes after a click until the page contains the last line of the log. */
async function timeToLastLine(opener: Locator): Promise<number> {
  // The click and the clock both run inside the page, so the time contains no round trips between
  // this process and the browser.
  const time = await opener.evaluate(async (element: HTMLElement, lastLine) => {
    const start = performance.now()
    element.click()
    while (!document.body.textContent.includes(lastLine)) await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, lineText(LINES))
  await opener.page().context().close()
  return time
}

export const storedLog: Benchmark = {
  name: 'a stored log of 10,000 lines opens / the bare data grid shows them',
  limit: 1.3,
  async measure() {
    const page = await openWithLog('index.html#/actuator/executionRecords')
    await page.getByText('Application Records').click()
    await page.getByRole('button', { name: 'Operate' }).first().click()
    return timeToLastLine(page.getByRole('menuitem', { name: 'Log Details' }))
  },
  baseline: async () => timeToLastLine((await openWithLog('bare-grid.html')).getByRole('button')),
}
