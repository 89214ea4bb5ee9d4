/*
 * Compares how long the editor takes to open an action's parameter form, and a popover inside it,
 * in a flow of 10,000 actions and in one of 100. The window for each flow size is memoized and
 * stays open, so its setup isn't part of the measured time. Each round opens the form, then the
 * popover, and closes both, which restores the state that the next round starts from.
 */
import { memoize } from 'es-toolkit'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { node } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

/**
 * Opens the editor with a flow of this many actions, each of which sets its own variable. Selects the last
 * action.
 */
const editorWith = memoize(async (actionCount: number) => {
  const page = await openWindow(await signInDemoAccount())
  const flow = Array.from({ length: actionCount }, (_, index) =>
    node('Data.set_variable', { variable: `v_${index}` }),
  )
  const { robotId } = await storeRobot(
    clientOf((await startSharedClient()).port),
    `Form in ${actionCount}`,
    flow,
  )
  await page.goto(`index.html#/arrange/editorPage?projectId=${robotId}&projectName=Form&projectVersion=0`)
  await page.getByText('v_0', { exact: true }).waitFor()
  // Wheel events go to the element under the pointer, so the pointer must be over the list before
  // scrolling.
  await page.locator('#listwrapper').hover()
  await page.mouse.wheel(0, actionCount * 100)
  await page.getByText(`v_${actionCount - 1}`, { exact: true }).click()
  return page
})

/**
 * Measures how long it takes to open the form with the parameters of an action, and the list of variables in
 * this form. Closes both afterwards.
 */
async function timesIn(actionCount: number) {
  return (await editorWith(actionCount)).evaluate(async () => {
    async function timeOf(target: string, type: string, isDone: () => unknown): Promise<number> {
      const start = performance.now()
      document.querySelector(target)?.dispatchEvent(new MouseEvent(type, { bubbles: true }))
      do {
        // A timeout that starts in a frame callback normally runs after this frame is drawn, so
        // the time includes rendering. At least one frame passes before the first check.
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
        if (performance.now() - start > 20_000) throw new Error(`Nothing came of ${type} on ${target}.`)
      } while (!isDone())
      return performance.now() - start
    }
    const has = (selector: string) => () => document.querySelector(selector)
    const form = await timeOf('#listwrapper [aria-selected=true]', 'dblclick', has('[data-parameter]'))
    const chooser = await timeOf(
      '[data-parameter=value] [aria-expanded]',
      'click',
      has('.ant-popover [aria-expanded]'),
    )
    // Wait until the form is gone. Otherwise, the next round would find its `data-parameter`
    // elements at once and measure almost nothing.
    await timeOf(
      '[aria-orientation=vertical] [role=tab]',
      'click',
      () => !document.querySelector('[data-parameter]'),
    )
    return { form, chooser }
  })
}

const opening = (what: 'form' | 'chooser', name: string): Benchmark => ({
  name: `opening ${name} among 10,000 atoms, against 100`,
  limit: 2,
  // Each call runs a whole round and keeps one of its two times.
  measure: async () => (await timesIn(10_000))[what],
  baseline: async () => (await timesIn(100))[what],
})

export const atomForm = opening('form', "an atom's form")
export const variableChooser = opening('chooser', "an atom's variable chooser")
