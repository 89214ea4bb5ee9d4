import { memoize, range } from 'es-toolkit'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { node } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

/**
 * Creates a robot with this many actions, all of which click the same element. Resolves to the id of the
 * robot.
 */
const robotWith = memoize(async (actionCount: number) => {
  const service = clientOf((await startSharedClient()).port)
  const { robotId, save } = await storeRobot(service, `Uses in ${actionCount}`)
  const elementData = JSON.stringify({ app: 'Notes', type: 'uia', path: [{ tag_name: 'Button' }] })
  const { elementId } = await service.post<{ elementId: string }>('/api/robot/element/create', {
    robotId,
    type: 'common',
    groupName: 'Notes',
    element: { name: 'Button_1', elementData },
  })
  const inputList = [
    { key: 'element_data', value: [{ type: 'element', value: 'Button_1', data: elementId }] },
  ]
  await save(range(actionCount).map(() => ({ ...node('BrowserElement.click'), inputList })))
  return robotId
})

/**
 * Searches for all actions that use the element. Measures the longest time in which the page was not drawn
 * again, until the result is displayed. Each search needs a new window, because the editor remembers the last
 * result.
 */
async function longestPause(atoms: number): Promise<number> {
  const page = await openWindow({ ...(await signInDemoAccount()), i18nextLng: 'en-US' })
  await page.goto(`index.html#/arrange/editorPage?projectId=${await robotWith(atoms)}&projectName=Uses`)
  await page.locator('#listwrapper:not([inert], [inert] *)').waitFor()
  await page.getByRole('tab', { name: 'Element management' }).click()
  await page.getByRole('button', { name: 'Notes' }).click()
  await page.locator('.bottom-panel').getByRole('button', { name: 'Button_1' }).click({ button: 'right' })
  const search = page.getByRole('menuitem', { name: 'Search references' })
  const pause = await search.evaluate(async (entry, heading) => {
    await new Promise((resolve) => requestIdleCallback(resolve))
    const frames = [performance.now()]
    entry.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    for (let isShown = false; !isShown;) {
      await new Promise(requestAnimationFrame)
      isShown = Boolean(document.querySelector('.bottom-panel')?.textContent.includes(heading))
      // Wait until the browser has drawn the frame. It does this after the callbacks of
      // `requestAnimationFrame`, and before the next task.
      await new Promise((resolve) => setTimeout(resolve))
      if (frames.push(performance.now()) > 2000) throw new Error('The uses have not come.')
    }
    return Math.max(...frames.map((time, index) => time - (frames[index - 1] ?? time)))
  }, `Button_1 (${atoms})`)
  await page.context().close()
  return pause
}

export const usedWhere: Benchmark = {
  name: 'the longest pause while "used where" searches 10,000 atoms, against 100',
  limit: 2,
  measure: () => longestPause(10_000),
  baseline: () => longestPause(100),
}
