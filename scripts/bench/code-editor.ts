import { memoize } from 'es-toolkit'
import type { Locator, Page } from 'playwright'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { node } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

const LINES = Array.from({ length: 10_000 }, (_, index) => index)
const MODULE_TEXT = LINES.map((index) => `amount_${index} = round(${index} * 1.13, 2)  # with tax`).join('\n')

/** Selector for code that is already displayed with syntax colours. */
const CODE = '.view-line [class^=mtk]:not(.mtk1)'

const robots = memoize(async () => {
  const service = clientOf((await startSharedClient()).port)
  const withModule = await storeRobot(service, 'Long module')
  await withModule.addModule('long_module', MODULE_TEXT)
  const flow = LINES.map((index) => node('Data.set_variable', { variable: `amount_${index}` }))
  return { withModule, withProcess: await storeRobot(service, 'Long process', flow) }
})

const editorOf = ({ robotId }: { robotId: string }) =>
  `#/arrange/editorPage?projectId=${robotId}&projectName=Long&projectVersion=0`

/**
 * Clicks `target`, and measures the time until the page contains an element that matches the selector
 * `awaited`. Closes the window afterwards.
 */
async function timeFromClick(page: Page, target: Locator, awaited: string): Promise<number> {
  const time = await target.evaluate(async (element, selector) => {
    await new Promise((resolve) => requestIdleCallback(resolve))
    const start = performance.now()
    element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    do {
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      if (performance.now() - start > 20_000) throw new Error(`${selector} has not come.`)
    } while (!document.querySelector(selector))
    return performance.now() - start
  }, awaited)
  await page.context().close()
  return time
}

async function openEditor(): Promise<Page> {
  const page = await openWindow(await signInDemoAccount())
  await page.goto(`index.html${editorOf((await robots()).withModule)}`)
  await page.locator('#listwrapper').waitFor()
  return page
}

/**
 * Measures how long it takes to display a Python module in a new window. This includes the time for loading
 * the code editor, like in `showBareEditor`, with which this time is compared.
 */
async function showModule(): Promise<number> {
  const page = await openEditor()
  await page.locator('[aria-orientation=vertical] [role=tab]').nth(1).click()
  return timeFromClick(page, page.getByRole('button', { name: 'long_module' }), CODE)
}

async function showBareEditor(): Promise<number> {
  const page = await openWindow()
  await page.goto('bare-code-editor.html')
  await page.locator('input').evaluate((source, text) => source.setAttribute('value', text), MODULE_TEXT)
  return timeFromClick(page, page.getByRole('button'), CODE)
}

/**
 * Measures how long it takes to display a long flow. This includes the time for opening the robot, because
 * the flow is loaded together with the robot.
 */
async function showProcess(): Promise<number> {
  const page = await openEditor()
  await page.evaluate(() => (location.hash = '#/'))
  await page.getByText('Long process').waitFor()
  await page.evaluate(
    (href) => document.body.append(Object.assign(document.createElement('a'), { id: 'long-robot', href })),
    editorOf((await robots()).withProcess),
  )
  return timeFromClick(page, page.locator('#long-robot'), '.flow-row')
}

export const longModule: Benchmark = {
  name: 'showing a module of 10,000 lines, against the bare code editor',
  limit: 1.3,
  measure: showModule,
  baseline: showBareEditor,
}

export const longProcess: Benchmark = {
  name: 'showing a process of 10,000 atoms, against a module of 10,000 lines',
  limit: 2,
  measure: showProcess,
  baseline: showModule,
}
