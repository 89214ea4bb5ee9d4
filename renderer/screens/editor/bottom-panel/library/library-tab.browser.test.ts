/*
 * Tests how the state behind the element library tab takes part in saving a project. The tab's
 * content is never rendered: a component that displays nothing calls `useLibraryTab`, which is
 * enough to connect the library. A fake robot answers the requests, and the tests check what is
 * sent and whether saving waits for it or survives its failure.
 */
import { useVariableStore } from '@/automation/project/document/variable-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import type { ValueItem } from '@/api/console/atoms'
import { createDeferred } from '@/foundation/helpers/promises'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent } from 'vue'
import { useLibraryTab } from './library-tab'

test('renaming a global variable also updates screen elements whose XPath contains the variable', async () => {
  // Builds the element data as JSON text. The text is compared exactly, so the order of the keys
  // matters.
  const pathWith = (...value: ValueItem[]) =>
    JSON.stringify({ app: 'Chrome', type: 'web', path: { url: 'a', xpath: { rpa: 'special', value } } })
  const use = (name: string): ValueItem => ({ type: 'g_var', value: `gv['${name}']` })
  const text: ValueItem = { type: 'other', value: 'city' }
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  // Holds back the answer to the element update, to show that `saveProject` doesn't resolve before
  // it arrives.
  const answer = createDeferred()
  const update = vi.fn(() => answer.promise)
  // Both paths contain the word `city`, but in `b` it is plain text and not a use of the variable.
  // Only `a` may be changed.
  const elements = [
    { id: 'a', name: 'a', elementData: pathWith(text, use('city')) },
    { id: 'b', name: 'b', elementData: pathWith(text) },
  ]
  await openFakeRobot(
    { main: [] },
    {
      '/api/robot/global/all': [{ ...global, varName: 'city' }],
      '/api/robot/element/all': [{ id: 'g', name: 'Chrome', elements }],
      '/api/robot/element/update': update,
    },
  )
  render(defineComponent(() => (useLibraryTab('common'), () => [])))
  void useVariableStore().saveGlobalVariableList({ ...global, varName: 'town' })
  let isSaved = false
  const saving = useSavingStore()
    .saveProject()
    .then(() => (isSaved = true))
  await vi.waitUntil(() => update.mock.calls.length)
  expect(isSaved).toBe(false)
  answer.resolve()
  await saving
  expect(update.mock.calls).toEqual([
    [{ robotId: 'robot', element: { id: 'a', name: 'a', elementData: pathWith(text, use('town')) } }],
  ])
})

test("if the list of screen elements can't be reloaded, the user can still save the flow", async () => {
  const groups = vi.fn((): unknown => [])
  const { stored } = await openFakeRobot({ main: [] }, { '/api/robot/element/all': groups })
  render(defineComponent(() => (useLibraryTab('common'), () => [])))
  await vi.waitUntil(() => groups.mock.calls.length)
  // The fake robot treats a returned `Error` as a failed request. The first load has already
  // succeeded, so a list is available.
  groups.mockImplementation(() => new Error('timeout'))
  const now = Date.now()
  // Only `Date` is replaced. Timers keep running, so debounced or delayed work still finishes
  // while the clock jumps ahead by 600,000 ms, which is ten minutes.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(now + 600_000)

  useProjectDocStore().setNodes([createNode('Common.print', 'ours')])
  await useSavingStore().saveProject()
  expect(stored.get('main')).toContain('ours')
  // The second call proves that a reload was really attempted and failed. Without it, the saved
  // flow would say nothing about this case.
  expect(groups.mock.calls.length).toBe(2)
})
