/*
 * Opens one action that has a parameter for each entry in `controls`, and checks that merely
 * displaying its form isn't an edit. The fake robot supplies the flow and the definition of the
 * action, the flow store holds the values, and the document store holds the undo history.
 */
import { getActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h, nextTick } from 'vue'
import type { AtomDefinition, FormItem } from '@/api/console/atoms'
import { useFlowStore } from '../../project/document/flow-store'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { createNode, openFakeRobot } from '../../project/fake-robot'
import AtomFormList from '../form/AtomFormList.vue'
import { provideFormContext } from '../form/form-context'
import { controls } from './controls'

test("if the form of an action fills in default values, the undo history doesn't change", async () => {
  // The list is built from the keys of `controls`, so a newly added control is tested too.
  const inputList: FormItem[] = [
    ...Object.keys(controls).map((type) => ({ key: type, title: type, formType: { type } })),
    { key: 'text', formType: { type: 'INPUT' } },
  ]
  const atom: AtomDefinition = { key: 'Test.all', version: 1, title: 'All', inputList }
  const [other, row] = [createNode(), createNode('Test.all')]
  const { flow } = await openFakeRobot(
    { main: [other, row] },
    { '/api/robot/atom-new/list': [{ atomContent: JSON.stringify(atom) }] },
  )
  const doc = useProjectDocStore()
  // A change that is undone leaves one redo step. A new edit would discard this step, so it
  // reveals whether a default value was recorded as an edit.
  flow.setFormItemValues({ SLIDER: 0.5, text: 'typed' }, row.id)
  doc.undo()
  flow.selectBlock(row.id)

  const updates: unknown[] = []
  const Form = {
    setup() {
      const node = () => useFlowStore().activeAtom ?? { key: '', inputList: [] }
      provideFormContext({ atom: node })
      return () =>
        h(AtomFormList, {
          atomForm: node().inputList,
          onUpdate: (...change: unknown[]) => updates.push(change),
        })
    },
  }
  await render(Form, { global: { plugins: [getActivePinia()!] } })
  const getValue = (key: string) => flow.activeAtom?.inputList.find((item) => item.key === key)?.value
  // Waits until the controls have filled in their initial values, here 0.95 for the slider and one
  // option for the list. Before that, the checks below would prove nothing.
  await expect.poll(() => [getValue('SLIDER'), getValue('OPTIONSLIST')]).toMatchObject([0.95, [{}]])
  await nextTick()
  expect([updates, doc.canUndo, doc.canRestore]).toEqual([[], false, true])
  // Redo must still restore the typed values, even over the default 0.95.
  doc.redo()
  expect([getValue('SLIDER'), getValue('text')]).toMatchObject([0.5, 'typed'])
})
