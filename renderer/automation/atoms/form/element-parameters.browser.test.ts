/*
 * Runs the element functions and the pick button in a browser against a fake robot, which is given
 * its flows and the replies to requests by path. The pick dialog, the picker and the scraping
 * window are replaced, so the tests decide when a selection arrives. Two tests use this to open
 * another flow before the result has reached its action, and then check that the right flow got
 * the value.
 */
import { getActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { eventBus_default } from '@/foundation/page/event-bus'
import { windowManager } from '@/foundation/platform/platform'
import { elementPickModal } from '../../elements/dialog/pick-modals'
import { useElementsStore } from '../../elements/elements-store'
import { installFakePicker } from '../../picking/fake-picker'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { useSavingStore } from '../../project/document/saving-store'
import { createNode, openFakeRobot } from '../../project/fake-robot'
import PickButton from '../controls/PickButton.vue'
import { provideFormContext } from './form-context'
import { editChosenElement, insertDataScrapingAction } from './element-parameters'

test.each([
  ['element of another robot', 'far', [{ type: 'element', value: 'Send', data: 'new' }]],
  ['element of the open robot', 'own', undefined],
])(
  'editChosenElement returns a new reference to an element of another robot, otherwise undefined: %s',
  async (_, id, expected) => {
    // The library lists only `own`. The id `far` has details but no entry in the list, which makes
    // it an element of another robot.
    await openFakeRobot(
      { main: [] },
      {
        '/api/robot/element/all': [{ id: 'g', name: 'Chrome', elements: [{ id: 'own', name: 'Send' }] }],
        '/api/robot/element/detail': { id, name: 'Send', elementData: '{"app":"Chrome","type":"web"}' },
      },
    )
    await useElementsStore().load()
    // The mocked dialog returns the id that saving would give. For `own` it equals the id in the
    // parameter, so `editChosenElement` resolves to `undefined`. For `far` it is `new`, which
    // replaces the old id in the value.
    const reference = { type: 'element', value: 'Send', data: id === 'own' ? id : 'new' } as const
    vi.spyOn(elementPickModal, 'open').mockResolvedValue({ reference, picksNext: false })
    const value = [{ type: 'element', value: 'Send', data: id } as const]
    expect(await editChosenElement({ key: 'pick', value })).toEqual(expected)
  },
)

test('if the user opens another flow while picking an element, the original action gets the element', async () => {
  const [requestingAction, otherAction] = [createNode(), createNode()]
  const globals = [{ globalId: '1', varName: 'city' }]
  const { flow, show } = await openFakeRobot(
    { main: [createNode(), requestingAction], sub: [otherAction] },
    { '/api/robot/global/all': globals },
  )
  const picker = installFakePicker()
  const reference = { type: 'element', value: 'Send', data: '7' } as const
  vi.spyOn(elementPickModal, 'open').mockResolvedValue({ reference, picksNext: false })

  const Form = {
    setup() {
      provideFormContext({
        atom: () => ({ key: requestingAction.key, inputList: [] }),
        // The setter is bound to the id of the requesting action, not to whatever flow is open, so
        // it still finds its target after the form is gone.
        setValues: (values) => flow.setFormItemValues(values, requestingAction.id),
      })
      const formType = { type: 'PICK', params: { use: 'SIMILAR' } }
      return () => h(PickButton, { renderData: { key: 'text', types: 'WebPick', formType } })
    },
  }
  // The form must share the Pinia instance of the fake robot, or the button would work on other
  // stores than the test reads.
  const form = await render(Form, { global: { plugins: [getActivePinia()!] } })
  await page.getByRole('button', { name: 'Select element' }).click()
  await page.getByRole('button', { name: 'Pick', exact: true }).click()
  const socket = await picker.waitForRequest()
  // The form is removed and the other flow opened before the picker answers. From here on the
  // button can't emit events, so the value can arrive only through `setValues`.
  await form.unmount()
  await show('sub')
  socket.pick({ app: 'Chrome', type: 'web' })

  const valuesIn = (processId: string) =>
    useProjectDocStore()
      .getProcessNodes(processId)
      .map(({ inputList }) => inputList?.[0]?.value)
  // Polling is needed because the answer passes through the dialog and the return to the first
  // flow before it is stored. The empty first action shows that only the requesting one was
  // filled.
  await expect.poll(() => valuesIn('main')).toEqual(['', [reference]])
  expect(valuesIn('sub')).toEqual([''])
  expect(socket.request).toMatchObject({ pick_mode: 'WebPick', ext_data: { global: globals } })
})

test('if the user opens the list of elements, the list scrolls to the selected element', async () => {
  const groups = ['Mail', 'Shop'].map((name) => ({
    id: name,
    name,
    elements: Array.from({ length: 30 }, (_, index) => ({ id: `${name}${index}`, name: `${name} ${index}` })),
  }))
  await openFakeRobot({ main: [] }, { '/api/robot/element/all': groups })
  // The selected element is in the second group, behind 20 others, so it should be in view only if
  // its group is expanded and the list scrolled.
  const renderData = { key: 'pick', value: [{ type: 'element', value: 'Shop 20', data: 'Shop20' } as const] }
  await render(PickButton, { props: { renderData }, global: { plugins: [getActivePinia()!] } })
  await page.getByRole('button', { name: 'Select element' }).click()
  await expect.element(page.getByRole('button', { name: 'Shop 20' })).toBeInViewport()
  // This also passes if the attribute is missing, as long as the other group isn't marked as
  // expanded.
  await expect
    .element(page.getByRole('button', { name: 'Mail', exact: true }))
    .not.toHaveAttribute('aria-expanded', 'true')
})

test('if another user has added actions to a flow, a new data-scraping action is inserted below them', async () => {
  const key = 'BrowserElement.data_batch'
  const definition = { key, version: 1, inputList: [{ key: 'batch_data' }] }
  const { show, stored, storedNodes } = await openFakeRobot(
    { main: [], sub: [] },
    { '/api/robot/atom-new/list': [{ atomContent: JSON.stringify(definition) }] },
  )
  // Replaces the stored flow behind the back of the open editor, as a save by another user would.
  stored.set('main', JSON.stringify([createNode('Common.print', 'theirs')]))
  // Only `Date` is faked and set ten minutes ahead. Real timers keep running, since `expect.poll`
  // depends on them.
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(Date.now() + 600_000)
  const open = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(1)
  const scraping = insertDataScrapingAction()
  // The events are emitted only after the window was requested, when the scraping function has
  // started to wait for a result.
  await expect.poll(() => open.mock.calls.length).toBe(1)
  eventBus_default.$emit('batch-done', { data: '7', value: 'Prices' })
  eventBus_default.$emit('batch-close')
  const saveMainFlow = () => useSavingStore().saveSingleEntry('main')
  await saveMainFlow()
  // Opening the other flow before `scraping` settles checks that the reference goes to the
  // inserted action by its id.
  await show('sub')
  await scraping
  await saveMainFlow()
  const reference = { type: 'element', value: 'Prices', data: '7' }
  expect(storedNodes().map(({ inputList }) => inputList?.[0]?.value)).toEqual(['theirs', [reference]])
})
