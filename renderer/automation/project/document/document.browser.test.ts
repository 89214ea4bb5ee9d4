import { expect, onTestFinished, test, vi } from 'vitest'
import { Refusal } from '@/account/fake-service'
import type { ValueItem } from '@/api/console/atoms'
import { getProcessJson } from '@/api/console/processes'
import { useUserSetting } from '@/app/settings/user-setting'
import { createDeferred } from '@/foundation/helpers/promises'
import { i18next_default } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { insertAtom } from '../editing/insertion'
import { deleteAtoms } from '../editing/removal'
import { createNode, openFakeRobot, type RequestFields } from '../fake-robot'
import { updateComponentNodes } from './component-nodes'
import { useComponentUseStore } from './component-use-store'
import { useModuleStore } from './module-store'
import { closeProject, openProject } from './open-project'
import { useParameterStore } from './parameter-store'
import { copyProcessOrModule, reloadProcessOrModule, removeProcessOrModule } from './process-actions'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'
import { useVariableStore } from './variable-store'

vi.mock('@/app/settings/user-setting-requests', () => ({
  readSettingFile: async () => ({}),
  writeSettingFile: async () => {},
}))

vi.mock('@/api/engine/auto-start')
vi.mock('@/api/console/processes', { spy: true })

const SAVE = '/api/robot/process/save'
const DEFINITIONS = '/api/robot/atom-new/list'
const LOAD = '/api/robot/process/process-json'

const saveProject = () => useSavingStore().saveProject()
const textsOf = (nodes: readonly { inputList?: { value?: unknown }[] }[]) =>
  nodes.map(({ inputList }) => inputList?.[0]?.value)

/**
 * Returns a handler for fake requests that waits with its responses: each response is sent when the test
 * calls the function `answer` of the request.
 */
function createDelayedResponses() {
  const requests: { fields: RequestFields; answer: (data?: unknown) => void }[] = []
  const handler = (fields: RequestFields) => new Promise((answer) => requests.push({ fields, answer }))
  return { handler, requests, request: (place: number) => vi.waitUntil(() => requests[place], 10_000) }
}

test('a flow with 4,500 actions can be edited and saved while another flow is still loading', async () => {
  const main = Array.from({ length: 4500 }, (_, index) => createNode('Common.print', `${index}`))
  const { flow, process, storedNodes } = await openFakeRobot(
    { main, slow: [] },
    {
      [LOAD]: ({ processId }: RequestFields) =>
        processId === 'main' ? JSON.stringify(main) : createDeferred().promise,
    },
  )
  expect(process.findItem('slow')?.isLoading).toBe(true)
  flow.setFormItemValue('text', 'changed', main[4400]!.id)
  await saveProject()

  expect(storedNodes().toSpliced(4400, 1)).toEqual(main.toSpliced(4400, 1))
  expect(textsOf(storedNodes())[4400]).toBe('changed')
  expect(process.activeProcess?.isSaveing).toBe(false)
})

test('if an action is inserted into a partly loaded flow, the next save contains all actions', async () => {
  const main = [createNode('If'), ...Array.from({ length: 400 }, () => createNode()), createNode('IfEnd')]
  const rest = createDeferred<undefined>()
  const { flow, process, answers, storedNodes } = await openFakeRobot({ main })
  vi.mocked(getProcessJson).mockImplementationOnce(async (_, take) => {
    await take!(main.slice(0, -1))
    await rest.promise
    await take!(main.slice(-1))
    return undefined
  })
  await openProject(process.project)
  await expect.poll(() => flow.nodes).toEqual(main.slice(0, -1))
  expect(flow.rowAt(0)?.nodeError).toEqual([])

  const definitions = createDelayedResponses()
  answers[DEFINITIONS] = definitions.handler
  const insertion = insertAtom('Common.print')
  rest.resolve(undefined)
  const { answer } = await definitions.request(0)
  deleteAtoms([main[0]!.id])
  const saving = saveProject()
  answer([])
  await saving
  const inserted = (await insertion) ?? []
  expect(inserted).toHaveLength(1)
  expect(storedNodes()).toEqual(main.toSpliced(1, 0, ...inserted))
})

test('if undo removes an action, the action below becomes active', async () => {
  const main = [createNode(), createNode(), createNode()]
  const { flow } = await openFakeRobot({ main })
  useProjectDocStore().setNodes(main.toSpliced(1, 0, createNode()))
  expect(flow.activeId).toBe(main[0]?.id)
  useProjectDocStore().undo()
  expect(flow.activeId).toBe(main[1]?.id)
})

test("if a parameter of an action changes, the other rows of the flow aren't computed again", async () => {
  const { flow } = await openFakeRobot({ main: [createNode(), createNode()] })
  const [tree, visible, other] = [flow.tree, flow.visibleIndexes, flow.rowAt(1)]
  flow.setFormItemValue('text', 'more', flow.activeId!)

  expect(flow.rowAt(0)?.nodeError).toEqual(['More is required'])
  expect(flow.tree).toBe(tree)
  expect(flow.visibleIndexes).toBe(visible)
  expect(flow.rowAt(1)).toBe(other)
})

test('setFormItemValue changes nothing if the action was deleted or already has the value', async () => {
  const { flow } = await openFakeRobot({ main: [createNode('Common.print', 'a')] })
  flow.setFormItemValue('text', 'b', 'gone')
  flow.setFormItemValue('text', 'a', flow.activeId!)
  expect(useProjectDocStore().canUndo).toBe(false)
})

test('if saveProject waits for another request and this request fails, the flow is still saved', async () => {
  const { flow, storedNodes } = await openFakeRobot({ main: [createNode()] })
  flow.setFormItemValue('text', 'changed', flow.activeId!)
  const change = createDeferred()
  const outcomes = Promise.allSettled([useSavingStore().delayNextSave(change.promise), saveProject()])
  change.reject(new Refusal('Busy'))
  expect((await outcomes).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(textsOf(storedNodes())).toEqual(['changed'])
})

test('if saveProject waits for a request that gets no response, the flow is saved within a minute', async () => {
  const { flow, storedNodes } = await openFakeRobot({ main: [createNode()] })
  flow.setFormItemValue('text', 'changed', flow.activeId!)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  void useSavingStore().delayNextSave(new Promise(() => {}))
  const outcome = Promise.allSettled([saveProject()])
  await vi.advanceTimersByTimeAsync(60_000)
  expect((await outcome)[0].status).toBe('rejected')
  expect(textsOf(storedNodes())).toEqual(['changed'])
})

test('if a flow is changed during a save, a second save is sent when the first has finished', async () => {
  const saves = createDelayedResponses()
  const { flow, process } = await openFakeRobot({ main: [createNode()] }, { [SAVE]: saves.handler })
  flow.setFormItemValue('text', 'first', flow.activeId!)
  const first = saveProject()
  await saves.request(0)
  flow.setFormItemValue('text', 'second', flow.activeId!)
  const second = saveProject()
  flow.setFormItemValue('text', 'third', flow.activeId!)

  saves.requests[0]?.answer()
  const last = await saves.request(1)
  expect(process.activeProcess?.isSaveing).toBe(true)
  last.answer()
  await Promise.all([first, second])
  expect(saves.requests.map(({ fields }) => textsOf(JSON.parse(fields.processJson!)))).toEqual([
    ['first'],
    ['third'],
  ])
  expect(process.activeProcess?.isSaveing).toBe(false)
})

test.each([new Error('gone'), new Refusal('signed out')])(
  'if flows cannot be saved because of "%s", the Python modules are still saved',
  async (failure) => {
    const { flow, process, show, stored, storedNodes, answers, usual } = await openFakeRobot({
      main: [createNode()],
      sub: [createNode()],
      py: '',
    })
    flow.setFormItemValue('text', 'main', flow.activeId!)
    await show('sub')
    flow.setFormItemValue('text', 'sub', flow.activeId!)
    await show('py')
    useModuleStore().setCodeText('py', 'code')

    answers[SAVE] = failure
    await expect(saveProject()).rejects.toBeDefined()
    expect(process.processList.map(({ isSaveing }) => isSaveing)).toEqual([true, true, false])

    answers[SAVE] = usual[SAVE]
    await saveProject()
    expect([...textsOf([...storedNodes(), ...storedNodes('sub')]), stored.get('py')]).toEqual([
      'main',
      'sub',
      'code',
    ])
    expect(useSavingStore().hasUnsaved).toBe(false)
  },
)

test.each([true, false])(
  'a changed flow is saved automatically only if the setting autoSave is turned on: %s',
  async (autoSave) => {
    const { flow, asked, process } = await openFakeRobot({ main: [createNode()] })
    await useUserSetting().changeCommonConfig('autoSave', autoSave)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    for (const text of ['a', 'b']) {
      flow.setFormItemValue('text', text, flow.activeId!)
      await vi.advanceTimersByTimeAsync(3000)
    }
    await vi.runOnlyPendingTimersAsync()
    expect(asked.filter((path) => path === SAVE)).toHaveLength(autoSave ? 1 : 0)
    expect(process.activeProcess?.isSaveing).toBe(!autoSave)
  },
)

test('if the server is unreachable, saves are repeated until the robot is saved or closed', async () => {
  const { flow, asked, toasts, process, answers, usual, storedNodes } = await openFakeRobot({
    main: [createNode()],
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const count = () => asked.filter((path) => path === SAVE).length
  answers[SAVE] = new Error('gone')
  flow.setFormItemValue('text', 'a', flow.activeId!)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([count(), toasts.length]).toEqual([3, 1])

  answers[SAVE] = usual[SAVE]
  await vi.advanceTimersByTimeAsync(60_000)
  expect(textsOf(storedNodes())).toEqual(['a'])
  expect(process.activeProcess?.isSaveing).toBe(false)

  answers[SAVE] = new Error('gone')
  flow.setFormItemValue('text', 'b', flow.activeId!)
  await vi.advanceTimersByTimeAsync(6000)
  closeProject()
  const before = count()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(count()).toBe(before)
})

test("if the server rejects a save, the client doesn't repeat the request automatically", async () => {
  const { flow, asked } = await openFakeRobot({ main: [createNode()] }, { [SAVE]: new Refusal('Not yours') })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  flow.setFormItemValue('text', 'a', flow.activeId!)
  await vi.advanceTimersByTimeAsync(600_000)
  expect(asked.filter((path) => path === SAVE)).toHaveLength(1)
})

test('if a delayed save has overwritten a newer flow, the next save restores the newer flow', async () => {
  const { flow, show, stored, storedNodes, answers, usual } = await openFakeRobot({
    main: [createNode('Common.print', 'old')],
    sub: [],
  })
  const old = stored.get('main')!
  answers[SAVE] = new Error('timeout')
  flow.setFormItemValue('text', 'late', flow.activeId!)
  await expect(saveProject()).rejects.toBeDefined()
  answers[SAVE] = usual[SAVE]
  flow.setFormItemValue('text', 'new', flow.activeId!)
  await saveProject()
  stored.set('main', old)
  await show('sub')
  await saveProject()
  expect(textsOf(storedNodes())).toEqual(['new'])
})

test('if an opened flow contains outdated actions, the next save stores their newest versions', async () => {
  const { show, storedNodes } = await openFakeRobot({ main: [{ ...createNode(), version: 0 }], sub: [] })
  await show('sub')
  await saveProject()
  expect(storedNodes()).toMatchObject([{ version: 1 }])
})

test('the options of a parameter can be the sub-flows or the Python modules of the robot', async () => {
  const inputList = ['Process', 'PyModule'].map((kind) => ({
    key: kind,
    formType: { type: 'SELECT', params: { filters: [kind] } },
  }))
  const { flow } = await openFakeRobot(
    { main: [createNode()], sub: [], py: '' },
    { [DEFINITIONS]: [{ atomContent: JSON.stringify({ key: 'Common.print', version: 1, inputList }) }] },
  )
  expect(flow.activeAtom?.inputList.map(({ options }) => options?.[0]?.value)).toEqual(['sub', 'py'])
})

test('if an action is unknown, all its stored data is kept when the flow is edited and saved', async () => {
  const unknown = { ...createNode('Gone.atom', 'kept'), extra: 1 }
  const { flow, storedNodes } = await openFakeRobot({ main: [unknown, { ...createNode(), version: 0 }] })
  expect(flow.rowAt(0)?.nodeError[0]).toContain('Gone.atom')
  expect(flow.rowAt(1)?.title).toBe('Print')

  flow.setFormItemValue('anotherName', 'renamed', unknown.id)
  await saveProject()
  expect(storedNodes()).toMatchObject([{ ...unknown, alias: 'renamed' }, { version: 1 }])
})

test.each([null, '', '{', '{}'])(
  'if the definition of an action is "%s", only this action has an error',
  async (atomContent) => {
    const print = { key: 'Common.print', version: 1, title: 'Print' }
    const { flow } = await openFakeRobot(
      { main: [createNode('Odd.atom'), createNode()] },
      { [DEFINITIONS]: [{ atomContent }, { atomContent: JSON.stringify(print) }] },
    )
    expect(flow.rowAt(0)?.nodeError[0]).toContain('Odd.atom')
    expect(flow.rowAt(1)?.title).toBe('Print')
  },
)

test('if an action definition has no parameters, the saved parameters of the action are kept', async () => {
  const atomContent = JSON.stringify({ key: 'Common.print', title: 'Print' })
  const node = { ...createNode('Common.print', 'kept'), advanced: [{ key: 'delay', value: 5 }] }
  const { flow, storedNodes } = await openFakeRobot({ main: [node] }, { [DEFINITIONS]: [{ atomContent }] })
  await saveProject()
  expect(storedNodes()).toEqual([node])
  flow.setFormItemValue('anotherName', 'renamed', node.id)
  await saveProject()
  expect(storedNodes()).toMatchObject([{ ...node, alias: 'renamed' }])
})

test('if a parameter contains a 19-digit number, all digits are kept when the flow is saved', async () => {
  const id = '1798405870343000123'
  const { flow, storedNodes } = await openFakeRobot({
    main: JSON.stringify([createNode('Common.print', 'id')]).replace('"value":"id"', `"value":${id}`),
  })
  flow.setFormItemValue('anotherName', 'renamed', flow.activeId!)
  await saveProject()
  expect(textsOf(storedNodes())).toEqual([id])
})

test.each([
  ['invalid JSON', {}, 'is damaged'],
  ['rejected request', { [LOAD]: new Refusal('signed out') }, 'could not be loaded'],
])(
  "if a flow can't be read, the editor shows an error and never overwrites the flow (reason: %s)",
  async (_, special, reason) => {
    const { process, stored } = await openFakeRobot({ main: '[{"key":' }, special)
    expect(process.activeProcess?.loadError).toContain(reason)
    useProjectDocStore().clear()
    useProjectDocStore().setNodes([createNode()])
    await saveProject()
    expect(stored.get('main')).toBe('[{"key":')
  },
)

test.each([LOAD, '/api/robot/atom-new/list', '/api/robot/atom-new/tree'])(
  'if the request to %s has failed, the flow is displayed after a retry',
  async (path) => {
    const { flow, process, answers, usual } = await openFakeRobot(
      { main: [createNode()] },
      { [path]: new Error('gone') },
    )
    expect(process.operationDisabled).toBe(true)
    answers[path] = usual[path]
    await reloadProcessOrModule('main')
    expect(flow.activeAtom?.title).toBe('Print')
  },
)

test("if the code of a Python module arrives late, another open module doesn't show this code", async () => {
  const opens = createDelayedResponses()
  const { process, stored } = await openFakeRobot(
    { main: [], py1: 'one', py2: 'two' },
    { '/api/robot/module/open': opens.handler },
  )
  const modules = useModuleStore()
  process.openProcess('py1')
  modules.setCodeText('py1', '')
  process.openProcess('py2')
  await saveProject()
  expect(stored.get('py1')).toBe('one')

  await opens.request(1)
  opens.requests[0]?.answer({ moduleContent: 'one' })
  await vi.waitUntil(() => modules.textOf('py1'))
  expect(modules.pyCodeText).toBeUndefined()

  closeProject()
  opens.requests[1]?.answer({ moduleContent: 'two' })
  await new Promise((resolve) => setTimeout(resolve))
  expect(modules.textOf('py2')).toBeUndefined()
})

const createReferences = (global: string, parameter: string): ValueItem[] => [
  { type: 'g_var', value: global },
  { type: 'p_var', value: parameter },
]

test('if a global variable or a flow parameter is renamed, all of its references get the new name', async () => {
  const global = {
    robotId: 'robot',
    globalId: '1',
    varName: 'a',
    varType: 'Any',
    varValue: '',
    varDescribe: '',
  }
  const parameter = { ...global, id: '2', varDirection: 0, processId: 'main' } as const
  const call = (varName: string) => [{ varId: '2', varName }]
  const { storedNodes } = await openFakeRobot(
    {
      main: [createNode('Common.print', createReferences('a', 'a'))],
      sub: [createNode('Common.print', createReferences('a', 'a')), createNode('Script.process', call('a'))],
    },
    { '/api/robot/global/all': [global], '/api/robot/param/all': [parameter] },
  )
  // Save the robot while the new names are still being sent to the server. The saved flows must already
  // contain the new names.
  void useVariableStore().saveGlobalVariableList({ ...global, varName: 'g' })
  void useParameterStore().updateParameter({ ...parameter, varName: 'p' })
  await saveProject()
  expect(textsOf([...storedNodes(), ...storedNodes('sub')])).toEqual([
    createReferences('g', 'p'),
    createReferences('g', 'a'),
    call('p'),
  ])
})

test('if the user adds a parameter to a flow and opens another flow, the first flow gets the parameter', async () => {
  const { process } = await openFakeRobot(
    { main: [], sub: [] },
    {
      '/api/robot/param/all': ({ processId }: RequestFields) =>
        processId === 'main' ? [{ id: '1', varName: 'p_variable' }] : [],
      '/api/robot/param/add': '2',
    },
  )
  const parameters = useParameterStore()
  void parameters.load()
  const created = parameters.createParameter()
  process.openProcess('sub')
  expect(await created).toMatchObject({ processId: 'main', varName: 'p_variable_1' })
})

test('if an output of a sub-flow is renamed, actions that read this output use the new name', async () => {
  const output = { robotId: 'robot', id: '2', varName: 'sum', varDirection: 1, processId: 'a' } as const
  const call = (called: string, result: string) => ({
    ...createNode('Script.process', called),
    outputList: [{ key: 'outputs', value: [{ type: 'var' as const, value: result }] }],
  })
  const reading = (name: string): ValueItem[] => [
    { type: 'var', value: `of_a['${name}']` },
    {
      type: 'python',
      value: `of_a["${name}"] + of_a['${name}'] + of_b['sum'] + f"{of_a['${name}']} of_a['sum']"`,
    },
    { type: 'other', value: "of_a['sum']" },
  ]
  const { storedNodes } = await openFakeRobot(
    {
      main: [call('a', 'of_a'), call('b', 'of_b'), createNode('Common.print', reading('sum'))],
      a: [],
      b: [],
    },
    { '/api/robot/param/all': [output] },
  )
  void useParameterStore().updateParameter({
    ...output,
    varName: 'total',
    varType: '',
    varDescribe: '',
    varValue: '',
  })
  await saveProject()
  expect(textsOf(storedNodes())[2]).toEqual(reading('total'))
})

test('if a global variable was renamed, undo and redo keep the new name in all flows', async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const use = (name: string): ValueItem[] => [{ type: 'g_var', value: `gv['${name}']` }]
  const [main, sub] = [createNode('Common.print', use('a')), createNode('Common.print', use('a'))]
  const { flow, show } = await openFakeRobot(
    { main: [main], sub: [sub] },
    { '/api/robot/global/all': [{ ...global, varName: 'a' }] },
  )
  const doc = useProjectDocStore()
  const shown = () => textsOf(flow.nodes)
  flow.setFormItemValue('text', 'typed', main.id)
  flow.setFormItemValue('text', use('a'), main.id)
  doc.undo()
  await show('sub')
  flow.setFormItemValue('text', 'unsaved', sub.id)

  await useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  expect(shown()).toEqual(['unsaved'])
  doc.undo()
  expect(shown()).toEqual([use('b')])
  await show('main')
  expect(shown()).toEqual(['typed'])
  doc.redo()
  expect(shown()).toEqual([use('b')])
  doc.undo()
  doc.undo()
  expect(shown()).toEqual([use('b')])
})

test('for an input of an action, only the results of earlier actions are offered as variables', async () => {
  const setting = (value: string) => ({
    ...createNode(),
    outputList: [{ key: 'res', value: [{ type: 'var', value }] }],
  })
  await openFakeRobot({ main: [setting('a'), setting(''), setting('b')] })
  const offered = (kind: string) => useVariableStore().filterCurrentVariableListByType(kind, 2)
  expect(offered('INPUT')).toMatchObject([{ rowNum: 1, types: 'Str' }])
  expect(offered('RESULT')).toMatchObject([{ rowNum: 1 }, { rowNum: 3 }])
})

test('if the parameters of an action hide one of its results, the list of variables omits this result', async () => {
  const results = ['title', 'show', 'hint']
  const expressions = ["return $this.text.value + '!'", "return $this.text.value == 'b'", 'return true']
  const outputList = results.map((name, place) => ({
    key: name,
    dynamics: [{ key: `$this.${name}.${name}`, expression: expressions[place] }],
  }))
  const definition = { key: 'Common.print', version: 1, inputList: [{ key: 'text' }], outputList }
  const row = (text: string) => ({
    ...createNode('Common.print', text),
    outputList: results.map((key) => ({ key, value: [{ type: 'var', value: `${key} ${text}` }] })),
  })
  await openFakeRobot(
    { main: [row('a'), row('b')] },
    { [DEFINITIONS]: [{ atomContent: JSON.stringify(definition) }] },
  )
  const offered = useVariableStore().filterCurrentVariableListByType('INPUT', 2)
  expect(offered.map(({ value }) => value[0]?.value)).toEqual([
    'title a',
    'hint a',
    'title b',
    'show b',
    'hint b',
  ])
})

test('if the language changes, the titles of actions are loaded again in the new language', async () => {
  const { flow, asked, answers } = await openFakeRobot({ main: [createNode()] })
  const chinese = { key: 'Common.print', version: 1, title: '打印日志' }
  answers[DEFINITIONS] = [{ atomContent: JSON.stringify(chinese) }]
  const before = asked.length
  onTestFinished(() => void i18next_default.changeLanguage('en-US'))
  await i18next_default.changeLanguage('zh-CN')
  await expect.poll(() => flow.rowAt(0)?.title).toBe('打印日志')
  expect(asked.slice(before)).toContain('/api/robot/atom-new/tree')
})

test.each([true, false])(
  'actions lose their reference to a sub-flow only if the server has deleted the sub-flow: %s',
  async (isDeleted) => {
    const { flow, process, show, storedNodes } = await openFakeRobot(
      { sub: [], main: [createNode('Script.process', 'sub')] },
      { '/api/robot/process/delete': isDeleted },
    )
    await show('sub')
    void removeProcessOrModule(process.activeProcess!)
    // Save the robot while the flow is being deleted. The saved flows must not call the deleted flow any
    // more.
    await saveProject()
    expect(textsOf(storedNodes())).toEqual([isDeleted ? '' : 'sub'])
    expect(process.activeProcessId).toBe(isDeleted ? 'main' : 'sub')
    await show('main')
    expect(flow.activeAtom?.inputList).toMatchObject([
      isDeleted ? { value: '', options: [] } : { value: 'sub', options: [{ value: 'sub' }] },
    ])
  },
)

test.each([
  ['the sub-flow itself', 'deleted', 'sub', true],
  ['another flow', 'kept', 'other', false],
])(
  'a sub-flow is deleted only if all other flows can be loaded (not loaded: %s, result: %s)',
  async (_which, _outcome, refused, isDeleted) => {
    const main = [createNode('Script.process', 'sub')]
    const { process } = await openFakeRobot(
      { main, sub: [], other: [] },
      {
        '/api/robot/process/delete': true,
        [LOAD]: ({ processId }: RequestFields) =>
          processId === refused ? new Refusal('Damaged') : JSON.stringify(processId === 'main' ? main : []),
      },
    )
    await Promise.allSettled([removeProcessOrModule(process.findItem('sub')!)])
    expect(process.findItem('sub') === undefined).toBe(isDeleted)
    expect(textsOf(useProjectDocStore().getProcessNodes('main'))).toEqual([isDeleted ? '' : 'sub'])
  },
)

test('if a flow is edited while another flow is copied, the edited flow keeps the new text', async () => {
  let typed = 'first'
  const { flow, process } = await openFakeRobot(
    { main: [createNode()], sub: [] },
    {
      '/api/robot/process/copy': () => {
        typed = 'last'
        return { id: 'copy', name: 'copy' }
      },
    },
  )
  const stop = onPageEvent('store-typed-text', () => {
    if (process.activeProcessId === 'main') flow.setFormItemValue('text', typed, flow.activeId!)
  })
  onTestFinished(stop)
  await copyProcessOrModule(process.findItem('sub')!)
  expect(process.activeProcessId).toBe('copy')
  expect(textsOf(useProjectDocStore().getProcessNodes('main'))).toEqual(['last'])
})

test('if a robot no longer uses a reusable component, the client reports this to the server', async () => {
  const main = [createNode('Code.Component.7'), createNode('Code.Component.7')]
  const { asked, flow } = await openFakeRobot(
    { main },
    { '/api/robot/component-robot-use/edit': { name: 'Seven' } },
  )
  expect(flow.activeAtom?.title).toBe('Seven')
  const reports = async () => {
    await saveProject()
    return asked.flatMap((path) => /robot-use\/(add|delete)/.exec(path)?.[1] ?? [])
  }
  deleteAtoms([main[0]!.id])
  expect(await reports()).toEqual([])
  deleteAtoms([main[1]!.id])
  expect(await reports()).toEqual(['delete'])
  useProjectDocStore().undo()
  expect(await reports()).toEqual(['delete', 'add'])
})

test("if one flow can't be loaded, the server still gets the ids of reusable components in other flows", async () => {
  const { asked } = await openFakeRobot(
    { main: [], sub: [] },
    {
      [LOAD]: ({ processId }: RequestFields) => (processId === 'sub' ? new Error('gone') : '[]'),
      '/api/robot/component-robot-use/edit': { name: 'Seven' },
    },
  )
  useProjectDocStore().setNodes([createNode('Code.Component.7')])
  await saveProject()
  expect(asked.join()).toContain('robot-use/add')
})

test('if a reusable component is updated, its actions in all flows keep their parameter values', async () => {
  const input = { varDirection: 0, varType: 'Str', varValue: 'new' }
  const { storedNodes } = await openFakeRobot(
    { main: [], sub: [createNode('Code.Component.7', 'mine')] },
    {
      '/api/robot/component/info': { name: 'Seven' },
      '/api/robot/component-robot-use/edit': { name: 'Seven' },
      '/api/robot/param/all': ['added', 'text'].map((varName) => ({ ...input, varName })),
    },
  )
  await updateComponentNodes('7', 2)
  await saveProject()
  expect(storedNodes('sub')).toMatchObject([
    { version: 2, inputList: [{ value: [{ value: 'new' }] }, { value: 'mine' }] },
  ])
})

test('if the update of a reusable component is undone, the component is marked as outdated', async () => {
  await openFakeRobot(
    { main: [{ ...createNode('Code.Component.7'), version: 1 }] },
    {
      '/api/robot/component/info': { name: 'Seven' },
      '/api/robot/component-robot-use/edit': { name: 'Seven' },
    },
  )
  const shown = () => useComponentUseStore().withUsedVersion({ componentId: '7', version: 2, isLatest: 1 })
  await updateComponentNodes('7', 2)
  expect(shown()).toMatchObject({ version: 2, isLatest: 1 })
  useProjectDocStore().undo()
  expect(shown()).toMatchObject({ version: 1, isLatest: 0 })
})

test("if the version of a reusable component can't be loaded, its action is saved unchanged", async () => {
  const [first, second] = [1, 2].map((version) => ({ ...createNode('Code.Component.7', 'mine'), version }))
  const { flow, storedNodes } = await openFakeRobot(
    { main: [first!, second!, createNode()] },
    {
      '/api/robot/component-robot-use/edit': { name: 'Seven' },
      '/api/robot/param/all': ({ robotVersion }: RequestFields) =>
        Number(robotVersion) === 2 ? new Error('gone') : [],
    },
  )
  flow.setFormItemValue('text', 'changed', flow.nodes[2]!.id)
  await saveProject()
  expect(storedNodes()[1]).toEqual(second)
})
