import type { FormItem, ValueItem } from '@/api/console/atoms'
import type { CustomElement } from '@/automation/atoms/controls/table-values'
import {
  contractEleModal,
  emailTextReplaceModal,
  fileManageModal,
  textareaModal,
} from '@/automation/atoms/form/form-modals'
import ItemDesc from '@/automation/atoms/row/ItemDesc.vue'
import { getProcessJson } from '@/api/console/processes'
import { showNewerContent } from '@/automation/project/document/remote-changes'
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { openProject } from '@/automation/project/document/open-project'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { createNode, openFakeRobot, type RequestFields } from '@/automation/project/fake-robot'
import { toValueItems, wrapValueItems } from '@/automation/values/value-items'
import { createDeferred } from '@/foundation/helpers/promises'
import { utilsManager } from '@/foundation/platform/platform'
import { ConfigProvider } from '@/ui'
import { beforeAll, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick } from 'vue'
import RightPanel from './RightPanel.vue'

vi.mock('@/api/console/processes', { spy: true })

const field = (key: string, type: string, more: Partial<FormItem> = {}): FormItem => ({
  key,
  title: key,
  formType: { type },
  default: '',
  ...more,
})
const textbox = (name: string) => page.getByRole('textbox', { name, exact: true })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const options = ['a', 'b'].map((value) => ({ label: value.toUpperCase(), value }))

/**
 * Opens a flow with two actions of the same kind, whose parameters are `inputList`. The form displays the
 * first action.
 */
async function openForm(inputList: FormItem[], answers: Record<string, unknown> = {}) {
  const comment = inputList.map(({ key }) => `@{${key}}`).join(' ')
  const atomContent = JSON.stringify({ key: 'Test.atom', version: 1, title: 'Atom', comment, inputList })
  const nodes = [createNode('Test.atom'), createNode('Test.atom')]
  render(ConfigProvider, { global: { stubs: { transition: false } } })
  const robot = await openFakeRobot(
    { main: nodes },
    { '/api/robot/atom-new/list': [{ atomContent }], ...answers },
  )
  const { flow } = robot
  const renderDescription = (index: number) => {
    const item = flow.rowAt(index)
    return item && h(ItemDesc, { item, 'data-testid': `row ${index}` })
  }
  render(
    defineComponent(() => () => [
      renderDescription(0),
      renderDescription(1),
      h('p', { 'data-closes-panel': '' }, 'Background'),
      h(RightPanel),
    ]),
  )
  emitPageEvent('toggleAtomForm', true)
  await nextTick()
  const valueOf = (key: string, row = 0) =>
    flow.nodeAt(row)?.inputList.find((item) => item.key === key)?.value
  return { ...robot, nodes, valueOf }
}

beforeAll(() => page.viewport(1000, 750))

test('if the user types a parameter and then selects another action, the first action keeps the text', async () => {
  const { flow, nodes, valueOf } = await openForm([field('text', 'INPUT')])
  await textbox('text').fill('first')
  flow.selectBlock(nodes[1]?.id)
  await expect.element(textbox('text')).toBeEmptyDOMElement()
  expect([valueOf('text', 0), valueOf('text', 1)]).toEqual([toValueItems('first'), ''])
})

test('if another flow is opened while the user types a parameter, the action keeps the typed text', async () => {
  const { process, show, valueOf } = await openForm([field('text', 'INPUT')])
  process.addItem({ resourceId: 'sub', name: 'sub', resourceCategory: 'process' })
  await show('main')
  emitPageEvent('toggleAtomForm', true)
  await textbox('text').fill('typed')
  await show('sub')
  await show('main')
  expect(valueOf('text')).toEqual(toValueItems('typed'))
})

test('if another user changes the open flow, the text field loses the focus to interrupt the typing', async () => {
  const { process } = await openForm([field('text', 'INPUT')])
  await textbox('text').fill('typed')
  showNewerContent('sub', [])
  await expect.element(textbox('text')).toHaveFocus()
  const showNewerActiveFlow = () =>
    showNewerContent(process.activeProcessId, useProjectDocStore().getProcessNodes(process.activeProcessId))
  showNewerActiveFlow()
  await expect.element(textbox('text')).not.toHaveFocus()

  await page.getByRole('tab', { name: 'Variable management' }).click()
  const search = page.getByPlaceholder('Please enter the variable name')
  await search.fill('typed beside it')
  showNewerActiveFlow()
  await expect.element(search).toHaveFocus()
})

test('if the user opens another flow while a dialog is open, the dialog still updates the first flow', async () => {
  const content = createDeferred<{ content: string }>()
  const fields = ['INPUT_TEXTAREAMODAL', 'REMOTEFOLDERS', 'INPUT_FILE', 'CONTENTPASTE', 'FACTORELEMENT']
  const { process, show, stored } = await openForm(
    [...fields.map((type) => field(type, type)), field('replace_table', 'MODALBUTTON')],
    { '/scheduler/clipboard': content.promise },
  )
  stored.set('copy', stored.get('main') ?? '')
  const text = createDeferred<ValueItem[]>()
  const fileId = createDeferred<string>()
  const paths = createDeferred<string[]>()
  const element = createDeferred<CustomElement>()
  const rules = createDeferred<string>()
  vi.spyOn(textareaModal, 'open').mockReturnValue(text.promise)
  vi.spyOn(fileManageModal, 'open').mockReturnValue(fileId.promise)
  vi.spyOn(utilsManager, 'showDialog').mockReturnValue(paths.promise)
  vi.spyOn(contractEleModal, 'open').mockReturnValue(element.promise)
  vi.spyOn(emailTextReplaceModal, 'open').mockReturnValue(rules.promise)
  for (const name of ['Text Content', 'Fill in content', 'Add custom elements', 'replace_table']) {
    await button(name).click()
  }
  for (const choose of await button('Select File').all()) await choose.click()

  process.addItem({ resourceId: 'copy', name: 'copy', resourceCategory: 'process' })
  await show('copy')
  emitPageEvent('toggleAtomForm', true)
  await nextTick()
  text.resolve(toValueItems('long'))
  fileId.resolve('7')
  paths.resolve(['a.txt'])
  content.resolve({ content: 'copied' })
  element.resolve({ key: '1', name: 'Term', desc: '', example: '' })
  rules.resolve('[]')
  const valuesIn = (processId: string) =>
    useProjectDocStore()
      .getProcessNodes(processId)
      .map(({ inputList = [] }) =>
        Object.fromEntries(inputList.flatMap(({ key, value }) => (value ? [[key, value]] : []))),
      )
  await expect
    .poll(() => valuesIn('main'))
    .toEqual([
      {
        INPUT_TEXTAREAMODAL: toValueItems('long'),
        REMOTEFOLDERS: toValueItems('7'),
        INPUT_FILE: 'a.txt',
        CONTENTPASTE: toValueItems('copied'),
        FACTORELEMENT: expect.stringContaining('Term'),
        replace_table: '[]',
      },
      // The file for the second action was selected with the button in its row, and not in the form.
      { INPUT_FILE: 'a.txt' },
    ])
  expect(valuesIn('copy')).toEqual([{}, {}])
})

test.each([
  ['2028-02-02 10:11:12', '2028-02-02 10:11:12'],
  // Incomplete dates are not stored.
  ['2028-02-0', ''],
])(
  'if the user saves the robot while typing the date %j, the date parameter is stored as %j',
  async (typed, expected) => {
    const formType = { type: 'DEFAULTDATEPICKER', params: { format: 'YYYY-MM-DD HH:mm:ss' } }
    const { valueOf } = await openForm([field('date', '', { formType })])
    const date = page.getByRole('textbox').last()
    await date.click()
    await date.fill(typed)
    emitPageEvent('store-typed-text')
    expect(valueOf('date')).toBe(expected)
    await nextTick()
    await expect.element(date).toHaveValue(typed)
  },
)

test("while a long flow is still loading, the form of the selected action can't be edited", async () => {
  const nodes = Array.from({ length: 400 }, () => createNode('Test.atom'))
  const restOfFlow = createDeferred<undefined>()
  const { process } = await openForm([field('text', 'INPUT')])
  vi.mocked(getProcessJson).mockImplementationOnce((_, take) => take!(nodes).then(() => restOfFlow.promise))
  await openProject(process.project)
  await expect.poll(() => useFlowStore().activeAtom?.title).toBe('Atom')
  emitPageEvent('toggleAtomForm', true)
  await expect.element(page.getByRole('tabpanel')).toBeVisible()
  const isLocked = () => textbox('text').element().closest('[inert]') !== null
  expect(isLocked()).toBe(true)
  restOfFlow.resolve(undefined)
  await expect.poll(isLocked).toBe(false)
})

test('if the selected option adds a required parameter, the form shows the new field with error messages', async () => {
  const dynamics = [{ key: '$this.count.show', expression: "return $this.mode.value == 'b'" }]
  await openForm([
    field('mode', 'RADIO', { options, default: 'a' }),
    field('count', 'INPUT', { dynamics, required: true, types: 'Int', limitLength: ['-1', 2] }),
  ])
  expect(textbox('count').query()).toBeNull()
  await page.getByTestId('row 0').getByRole('button').click()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(page.getByText('count is required')).toBeVisible()
  await textbox('count').fill('12a')
  await expect.element(page.getByText('Only numbers are allowed')).toBeVisible()
  await expect.element(page.getByText('The length of count must not be more than 2')).toBeVisible()
})

test('if an error message disappears during a click on a checkbox below, the checkbox is still checked', async () => {
  const { valueOf } = await openForm([field('text', 'INPUT', { required: true }), field('flag', 'CHECKBOX')])
  await textbox('text').fill('filled')
  await page.getByRole('checkbox').click()
  expect([valueOf('text'), valueOf('flag')]).toEqual([toValueItems('filled'), true])
  await expect.element(page.getByText('text is required')).not.toBeInTheDocument()
})

test('files that the user selects in a row of the flow are stored in the action of this row', async () => {
  const { valueOf } = await openForm([field('path', 'INPUT_FILE')])
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(utilsManager, 'showDialog')
    .mockResolvedValueOnce(['a.txt', '<b>.txt'])
    .mockRejectedValueOnce(new Error('No dialog'))
  await page.getByTestId('row 1').getByRole('button').click()
  await page.getByTestId('row 0').getByRole('button').click()
  expect([valueOf('path', 0), valueOf('path', 1)]).toEqual(['', 'a.txt,<b>.txt'])
})

test("if the user clicks an empty area of the editor, the panel with the action's form closes", async () => {
  await openForm([field('text', 'INPUT')])
  await page.getByTestId('row 1').click()
  expect(page.getByRole('tabpanel').query()).not.toBeNull()
  await page.getByText('Background').click()
  expect(page.getByRole('tabpanel').query()).toBeNull()
  await page.getByRole('tab', { name: 'Process management' }).click()
  emitPageEvent('toggleAtomForm', false)
  await nextTick()
  expect(page.getByRole('tabpanel').query()).not.toBeNull()
})

test('if the user selects another sub-flow to call, the action gets the input parameters of this sub-flow', async () => {
  const input = (id: string, varDirection = 0) => ({
    id,
    varName: id,
    varDirection,
    varType: 'Str',
    varValue: 'usual',
  })
  const entry = (id: string, text: string) => ({
    varId: id,
    varName: id,
    varValue: wrapValueItems(toValueItems(text)),
  })
  const lateResponse = createDeferred<unknown>()
  const parameters: Record<string, unknown> = {
    a: lateResponse.promise,
    b: [input('kept'), input('new'), input('out', 1)],
    c: new Error('Down'),
  }
  const table = field('table', '', {
    formType: { type: 'PROCESSPARAM', params: { linkage: 'called' } },
    default: [entry('gone', 'x'), entry('kept', 'mine')],
  })
  const { flow, nodes, valueOf, toasts } = await openForm(
    [field('called', 'SELECT', { options, default: 'a' }), table],
    {
      '/api/robot/param/all': ({ processId = '' }: RequestFields) => parameters[processId] ?? [],
    },
  )
  const call = (id: string) => flow.setFormItemValue('called', id, nodes[0]?.id ?? '')
  const expected = [entry('kept', 'mine'), entry('new', 'usual')]
  await expect.element(page.getByText('Parameter Value')).toBeVisible()
  call('b')
  await expect.poll(() => valueOf('table')).toEqual(expected)
  // Only the user's choice is an undo step. The parameters that were loaded automatically must not delete the
  // redo steps.
  useProjectDocStore().undo()
  expect(valueOf('called')).toBe('a')
  useProjectDocStore().redo()
  expect(valueOf('table')).toEqual(expected)

  lateResponse.resolve([input('late')])
  call('c')
  await expect.poll(() => toasts).toHaveLength(1)
  expect(valueOf('table')).toEqual(expected)
})

test("automatic updates of an AI workflow's inputs don't delete the redo steps", async () => {
  const workflow = { flowId: 'f', authId: 'a', name: 'Flow', inputs: [{ name: 'new', fileType: '' }] }
  const answer = createDeferred<unknown>()
  const stored = { agentId: 'f', authId: 'a', inputs: [] }
  const { flow, nodes, valueOf } = await openForm(
    [field('flow', 'AIWORKFLOW', { default: stored }), field('text', 'INPUT')],
    { '/api/rpa-openapi/workflows/get-velora': answer.promise },
  )
  const doc = useProjectDocStore()
  flow.setFormItemValue('text', 'typed', nodes[0]?.id ?? '')
  doc.undo()
  answer.resolve({ records: [workflow] })
  await expect.poll(() => valueOf('flow')).toMatchObject({ inputs: [{ key: 'new' }] })
  doc.redo()
  expect([valueOf('text'), valueOf('flow')]).toMatchObject(['typed', { inputs: [{ key: 'new' }] }])
})

test('if the script parameter para_1 was deleted, the next new parameter gets the name para_1', async () => {
  const { valueOf, toasts } = await openForm([field('params', 'SCRIPTPARAMS')])
  const names = () => String(valueOf('params')).match(/para[_\d]*/g)
  for (let count = 0; count < 3; count++) await button('Add Parameter').click()
  await button('Delete').nth(1).click()
  await page.getByRole('button', { name: /^(OK|Confirm)$/ }).click()
  await button('Add Parameter').click()
  expect(names()).toEqual(['para', 'para_2', 'para_1'])
  await textbox('Parameter name').last().fill('para')
  await userEvent.tab()
  expect(toasts).toEqual(['Parameter name already exists'])
  await expect.element(textbox('Parameter name').last()).toHaveValue('para_1')
})

test('if the path of a contract document contains a flow variable, checking the document shows a warning', async () => {
  const validateContract = vi.fn(() => [{ key: '1', name: 'Term', content: 'Two years' }])
  const inputs = [
    field('path', 'INPUT', { default: [{ type: 'var', value: 'file' }] }),
    field('term', 'INPUT', { default: [{ type: 'g_var', value: "gv['term']" }] }),
    field('custom_factors', 'FACTORELEMENT'),
    field('contract_validate', 'MODALBUTTON'),
  ]
  const global = (varName: string) => ({ varName, varValue: JSON.stringify(toValueItems(`any ${varName}`)) })
  const { toasts, valueOf } = await openForm(inputs, {
    '/scheduler/validate/contract': validateContract,
    '/api/robot/global/all': [global('file'), global('term')],
  })
  await button('contract_validate').click()
  await button('Add custom elements').click()
  await page.getByPlaceholder('e.g. Contract Term').fill('Term')
  await page.getByRole('button', { name: /^(OK|Confirm)$/ }).click()
  await button('contract_validate').click()
  expect(toasts).toEqual(['Please add elements first', 'Cannot validate while process variables exist'])

  await textbox('path').fill('a.pdf')
  await button('contract_validate').click()
  await expect.element(page.getByText('Two years')).toBeVisible()
  expect(validateContract.mock.calls).toEqual([
    [
      {
        path: 'a.pdf',
        term: 'any term',
        custom_factors: valueOf('custom_factors'),
        contract_validate: '',
      },
    ],
  ])
  await button('Close').click()
  await expect.element(page.getByText('Two years')).not.toBeInTheDocument()
})

test('if a text replacement rule is empty or already exists, saving the rules shows an error', async () => {
  const rules = JSON.stringify([
    { origintext: wrapValueItems(toValueItems('name')), replacetext: wrapValueItems(toValueItems('Ann')) },
  ])
  const { toasts } = await openForm([field('replace_table', 'MODALBUTTON', { default: rules })])
  await button('replace_table').click()
  await button('Add replace rule').click()
  await button('Add replace rule').click()
  await button('Save').click()
  await textbox('Text to replace').fill('name')
  await button('Save').click()
  const refusal = 'Duplicate or empty replace text cannot be saved'
  expect(toasts).toEqual(['Please save the current rule first', refusal, refusal])
  await button('Cancel').click()
})
