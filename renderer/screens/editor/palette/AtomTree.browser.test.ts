import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import AtomTree from './AtomTree.vue'

test('an atom with an empty list is found and inserted beside one without a title', async () => {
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
  expect(useAtomMetaStore().atomicTreeDataFlat.map(({ title }) => title)).toEqual(['', 'Print'])
})
