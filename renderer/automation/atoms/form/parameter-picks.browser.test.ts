/*
 * Checks in a browser how the result of editing or picking an element gets back to the parameter
 * that asked for it. The fake robot supplies the flows and replies, and the mocked dialog supplies
 * the reference that counts as saved. The second test holds the picker's answer back until the
 * form is gone and another process is shown.
 */
import { getActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { elementPickModal } from '../../elements/dialog/pick-modals'
import { useElementsStore } from '../../elements/elements-store'
import { fakePicker } from '../../picking/fake-picker'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { nodeOf, openFakeRobot } from '../../project/fake-robot'
import PickButton from '../controls/PickButton.vue'
import { provideFormContext } from './form-context'
import { editChosen } from './parameter-picks'

test.each([
  ['of another robot', 'far', [{ type: 'element', value: 'Send', data: 'new' }]],
  ['of this robot', 'own', undefined],
])('the element %s is edited, and its row takes what was saved as a new one', async (_, id, expected) => {
  // Only `own` is in the listed library, while the details are served for whichever id the row
  // uses.
  await openFakeRobot(
    { main: [] },
    {
      '/api/robot/element/all': [{ id: 'g', name: 'Chrome', elements: [{ id: 'own', name: 'Send' }] }],
      '/api/robot/element/detail': { id, name: 'Send', elementData: '{"app":"Chrome","type":"web"}' },
    },
  )
  await useElementsStore().load()
  // The row `own` keeps its id when saved, so no new value is expected. The row `far` is saved
  // under the id `new`, so its reference must change.
  const reference = { type: 'element', value: 'Send', data: id === 'own' ? id : 'new' } as const
  vi.spyOn(elementPickModal, 'open').mockResolvedValue({ reference, picksNext: false })
  const value = [{ type: 'element', value: 'Send', data: id } as const]
  expect(await editChosen({ key: 'pick', value })).toEqual(expected)
})

test('a pick fills the atom that asked, though its form has gone and another process is shown', async () => {
  const [asking, other] = [nodeOf(), nodeOf()]
  const { flow, show } = await openFakeRobot({ main: [nodeOf(), asking], sub: [other] })
  const picker = fakePicker()
  const reference = { type: 'element', value: 'Send', data: '7' } as const
  vi.spyOn(elementPickModal, 'open').mockResolvedValue({ reference, picksNext: false })

  const Form = {
    setup() {
      provideFormContext({
        atom: () => ({ key: asking.key, inputList: [] }),
        // Captures the id of the asking node, so the target doesn't depend on the process shown
        // when the value arrives.
        setValues: (values) => flow.setFormItemValues(values, asking.id),
      })
      return () => h(PickButton, { renderData: { key: 'text', types: 'WebPick' } })
    },
  }
  const form = await render(Form, { global: { plugins: [getActivePinia()!] } })
  await page.getByRole('button', { name: 'Select element' }).click()
  await page.getByRole('button', { name: 'Pick', exact: true }).click()
  // Waits until the picker has received the request, because the form may only be removed once the
  // pick is under way.
  const socket = await picker.asked()
  await form.unmount()
  await show('sub')
  socket.pick({ app: 'Chrome', type: 'web' })

  const valuesIn = (processId: string) =>
    useProjectDocStore()
      .getProcessNodes(processId)
      .map(({ inputList }) => inputList?.[0]?.value)
  // The first node of `main` stays empty, which shows that the value went to the asking node and
  // not just to its process.
  await expect.poll(() => valuesIn('main')).toEqual(['', [reference]])
  expect([valuesIn('sub'), socket.request?.pick_mode]).toEqual([[''], 'WebPick'])
})
