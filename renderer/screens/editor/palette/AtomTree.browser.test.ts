/*
 * Mounts the palette tree in a real browser on top of a robot whose server answers are faked, then
 * searches, clicks and double-clicks like a user. The fake answers leave out titles and names or
 * change after a request, and the expectations read the rendered tree items and, in the first
 * test, the stores behind them. Each test opens its robot before it renders the tree, so the
 * answers are in place when the tree appears.
 */
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import AtomTree from './AtomTree.vue'

test('if an action in the palette has no title, the search still finds the other actions', async () => {
  const atomicTree = [{ key: 'Nameless' }, { key: 'Common.print', title: 'Print', atomics: [] }]
  const { flow } = await openFakeRobot(
    { main: [] },
    {
      '/api/robot/atom-new/tree': JSON.stringify({ atomicTree }),
      '/api/robot/atomLike/list': [{ key: 'a' }],
    },
  )
  render(AtomTree)
  await page.getByRole('textbox').fill('print')
  await expect.poll(() => page.getByRole('treeitem').elements()).toHaveLength(1)
  await page.getByRole('treeitem', { name: 'Print' }).dblClick()
  await expect.poll(() => flow.nodes.map(({ key }) => key)).toEqual(['Common.print'])
  // The missing title has become an empty string. The search calls `toLowerCase` on titles, which
  // would throw on undefined.
  expect(useAtomMetaStore().atomicTreeDataFlat.map(({ title }) => title)).toEqual(['', 'Print'])
})

test('if a reusable component has no name, the search in the palette still finds the other components', async () => {
  const components = [{ componentId: '1' }, { componentId: '2', name: 'Invoice' }]
  await openFakeRobot({ main: [] }, { '/api/robot/component/editing/list': components })
  render(AtomTree)
  await page.getByText('Extended Atom').click()
  await page.getByRole('textbox').fill('invoice')
  await expect.element(page.getByRole('treeitem', { name: 'Invoice' })).toBeVisible()
})

test('a double click on the star of a favourite action removes only this action from the favourites', async () => {
  let favourites = ['First', 'Second', 'Third'].map((title) => ({ key: title, title, likeId: title }))
  // This answer is a function, so a list requested after a cancellation lacks the cancelled
  // favourite.
  await openFakeRobot(
    { main: [] },
    {
      '/api/robot/atomLike/list': () => favourites,
      '/api/robot/atomLike/cancel': ({ likeId }: { likeId: string }) =>
        void (favourites = favourites.filter(({ key }) => key !== likeId)),
    },
  )
  render(AtomTree)
  const line = (name: string) => page.getByRole('treeitem', { name })
  await line('My favorites').click()
  await line('First').getByRole('button').click()
  await expect.element(line('First')).not.toBeInTheDocument()
  // `detail: 2` marks the second click of a double click. By then the first row is gone and
  // "Second" has moved up under the pointer, so this click must not remove it.
  const secondClick = new MouseEvent('click', { bubbles: true, detail: 2 })
  line('Second').getByRole('button').element().dispatchEvent(secondClick)
  await line('Third').getByRole('button').click()
  // Once "Third" has disappeared, a removal of "Second" requested before it would show too.
  await expect.element(line('Third')).not.toBeInTheDocument()
  await expect.element(line('Second')).toBeVisible()
})
