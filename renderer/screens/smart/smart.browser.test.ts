import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { SmartChatRequest, SmartComponent } from '@/api/console/smart'
import { Refusal } from '@/account/fake-service'
import { SMARTCOMPONENT } from '@/app/route-names'
import { useUserStore } from '@/account/user-store'
import { getAllParameters, type ParameterLists, type SavedNode } from '@/automation/flow/flow-node'
import { openProject } from '@/automation/project/document/open-project'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { t } from '@/foundation/i18n/i18n'
import { getCurrentRoute, setRouter } from '@/foundation/page/navigation'
import { registerUnsavedWork, hasUnsavedWork, storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { reLogin } from '@/foundation/transport/env'
import { createChatContext } from './chat/chat-context'
import { questionTemplates } from './chat/question-templates'
import { createPackageCheckContext } from './packages/package-check'
import { createPromptDocument, isEmptyPrompt, textNode } from './prompt/prompt-document'
import { useUnsavedChangesGuard } from './use-unsaved-changes-guard'
import { findRepairableErrors } from './versions/code-errors'
import { createSmartComp } from './versions/smart-comp'
import { replaceParameterValues } from './versions/smart-version'
import { useTrialRun } from './versions/use-trial-run'

vi.mock('@/foundation/transport/env', { spy: true })

const DETAIL = '/api/robot/smart/detail/all'

const piece = (content: string) => JSON.stringify({ choices: [{ delta: { content } }] })
const withCode = (code: string) => [piece(`Here\n\`\`\`smart_code\n${code}\n\`\`\``), '[DONE]']

function enter(entry: Parameters<typeof createSmartComp>[0]) {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(() => {
    const smart = createSmartComp(entry)
    const chat = createChatContext(smart)
    return { smart, chat, ...useUnsavedChangesGuard(smart, chat) }
  })!
}

/**
 * Opens a test robot and creates the state of the smart component page. The fake engine uses the code of a
 * smart component as its title.
 */
async function visit(
  entry: Parameters<typeof createSmartComp>[0] = {},
  main = [createNode(), createNode()],
  special: Record<string, unknown> = {},
  sub: SavedNode[] = [],
) {
  const saves: SmartComponent[] = []
  const robot = await openFakeRobot(
    { main, sub },
    {
      '/scheduler/smart/code-to-meta': ({ code }: { code: string }) => ({
        title: code,
        outputList: [{ key: 'sum', formType: { type: 'RESULT' } }],
      }),
      '/api/robot/smart/save': (saved: SmartComponent) => (saves.push(saved), { smartId: '77' }),
      '/api/robot/require/list': [{ packageName: 'pandas' }],
      '/scheduler/package/version': { version: '1.0' },
      ...special,
    },
  )
  const streams: string[][] = []
  const questions: SmartChatRequest[] = []
  vi.spyOn(window, 'fetch').mockImplementation(async (_, request) => {
    questions.push(JSON.parse(String(request?.body)))
    const events = streams.shift()?.map((data) => `data: ${data}\n\n`)
    return new Response(events?.join(''), {
      status: events ? 200 : 500,
      headers: { 'Content-Type': 'text/event-stream' },
    })
  })

  const { smart, chat, leave } = enter(entry)

  function ask(events?: string[]): Promise<void> {
    if (events) streams.push(events)
    return chat.sendChat(createPromptDocument([textNode('question')]))
  }
  return { ...robot, smart, chat, leave, ask, saves, streams, questions }
}

test('the history grows by two turns a question, none of which holds a history', async () => {
  const { ask, questions } = await visit()
  for (const code of ['a', 'b', 'c']) await ask(withCode(code))
  const past = {
    role: 'user',
    content: { sceneCode: 'smart_data_process', user: 'question', elements: [], chatHistory: [] },
  }
  expect(questions[2]).toMatchObject({
    chatHistory: [
      past,
      { content: { text: 'Here', smartCode: 'a', version: 1 } },
      past,
      { content: { version: 2 } },
    ],
  })
})

test.each([
  ['ends without "[DONE]"', withCode('a').slice(0, 1)],
  ['is refused', undefined],
])('an answer that %s is a failure, and the next question is taken', async (_, events) => {
  const { ask, chat, smart } = await visit()
  await ask(events)
  expect(chat.turns.value.at(-1)?.content).toEqual({ text: t('smartComponent.requestFailed') })
  await ask(['no JSON', ...withCode('b')])
  expect(smart.versionList.value).toMatchObject([{ version: 1, smartCode: 'b' }])
})

test('a question after the end of the session leads to the sign-in', async () => {
  const { ask } = await visit()
  const signIn = vi.mocked(reLogin).mockReturnValue()
  const refusal = { code: '401', message: 'Sign in again' }
  vi.mocked(window.fetch).mockResolvedValueOnce(Response.json(refusal))
  await ask()
  expect(signIn).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ data: refusal }))
})

test('an answer that ends inside its code says so, and makes no version', async () => {
  const { ask, chat, smart } = await visit()
  await ask([piece('Here\n```smart_code\nprint('), '[DONE]'])
  expect(chat.turns.value.at(-1)?.content).toEqual({
    text: `Here\n\n${t('smartComponent.answerBrokenOff')}`,
  })
  expect(smart.versionList.value).toEqual([])
})

test('typed code outlasts an answer without code, but not a new version', async () => {
  const { ask, smart } = await visit()
  await ask(withCode('a'))
  smart.workingCode.value = 'typed'
  await ask([piece('Just words'), '[DONE]'])
  expect([smart.workingCode.value, smart.editingSmartComp.value?.detail?.chatHistory?.length]).toEqual([
    'typed',
    4,
  ])
  await ask(withCode('b'))
  expect(smart.workingCode.value).toBe('b')
})

test('typed code waits in its version while another one shows', async () => {
  const { ask, smart, saves } = await visit()
  await ask(withCode('a'))
  await smart.saveSmartComp()
  smart.workingCode.value = 'typed'
  await ask(withCode('b'))
  await smart.saveSmartComp()
  expect([smart.isCodeDirty.value, smart.hasUnsaved()]).toEqual([false, true])
  smart.switchToVersion(1)
  expect([smart.workingCode.value, smart.isCodeDirty.value]).toEqual(['typed', true])
  await smart.saveCode()
  await smart.saveSmartComp()
  expect(saves.at(-1)?.detail.versionList.map(({ smartCode }) => smartCode)).toEqual(['typed', 'b'])
  expect(smart.hasUnsaved()).toBe(false)
})

test('two first saves at once make one component, and its node is the edited version', async () => {
  const { ask, smart, saves, flow } = await visit({ newIndex: 0 })
  await ask(withCode('a'))
  await ask(withCode('b'))
  const outputList = [{ key: 'sum', value: [{ type: 'var', value: 'mine' }] }]
  smart.changeVersion(2, (version) => ({ ...version, alias: 'Mine', outputList }))
  await Promise.all([smart.saveSmartComp(), smart.saveSmartComp()])

  expect(saves.map(({ smartId }) => smartId)).toEqual(['', '77', '77'])
  expect(saves[1]?.detail.versionList.map(({ key }) => key)).toEqual([
    'Smart.run_code.77',
    'Smart.run_code.77',
  ])
  expect(flow.nodes).toMatchObject([
    { key: 'Smart.run_code.77', version: 2, alias: 'Mine', outputList },
    {},
    {},
  ])
})

test.each([
  ['the chosen one', 'second'],
  ['else the first one', ''],
])('of two nodes of a component, %s is opened and changed', async (_, chosen) => {
  const nodes = ['first', 'second'].map((text) => createNode('Smart.run_code.77', text))
  const place = chosen ? 1 : 0
  const version = { version: 1, title: 'Sum', smartType: 'data_process', detail: {} }
  const { smart, flow } = await visit({ nodeId: chosen ? nodes[1]?.id : undefined }, nodes, {
    [DETAIL]: {
      detail: { versionList: [{ ...version, inputList: [{ key: 'text' }] }] },
    },
  })
  await smart.load('77', 1)
  expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: chosen || 'first' }] })
  smart.changeVersion(1, (entry) => ({ ...entry, inputList: [{ key: 'text', value: 'changed' }] }))
  await smart.saveSmartComp()
  expect(flow.nodes).toEqual(
    nodes.with(
      place,
      expect.objectContaining({ id: nodes[place]?.id, inputList: [{ key: 'text', value: 'changed' }] }),
    ),
  )
})

test('a reloaded page opens the version that the flow has by now', async () => {
  const row = { ...createNode('Smart.run_code.77'), version: 2 }
  const versionList = [1, 2, 3].map((version) => ({ version, title: 'Sum' }))
  const { smart } = await visit({ nodeId: row.id }, [row], { [DETAIL]: { detail: { versionList } } })
  const process = useProcessStore()
  const { activeProcessId } = process
  process.activeProcessId = ''
  // The list of the robot's flows arrives later than the smart component.
  setTimeout(() => (process.activeProcessId = activeProcessId), 200)
  await smart.load('77', 1)
  expect(smart.editingSmartComp.value?.version).toBe(2)
})

const row = createNode('Smart.run_code.77', 'set')
const oneVersion = { detail: { versionList: [{ version: 1, title: 'Sum', inputList: [{ key: 'text' }] }] } }

test.each([
  // Both flows contain an action with this id, because copying a flow doesn't change the ids of its actions.
  ['names its process', { processId: 'sub', nodeId: row.id }, [row]],
  ['names its row alone', { nodeId: row.id }, [createNode()]],
  ['names neither', {}, [createNode()]],
])('an address that %s leads to the row in the sub-process, not to a second one', async (_, entry, main) => {
  const { smart } = await visit(entry, main, { [DETAIL]: oneVersion }, [createNode(), row])
  await smart.load('77', 1)
  expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: 'set' }] })
  smart.changeVersion(1, (version) => replaceParameterValues(version, { text: 'changed' }))
  // Open another flow, as a debug run does when it reaches that flow.
  useProcessStore().openProcess('main')
  await smart.saveSmartComp()
  const { getProcessNodes } = useProjectDocStore()
  expect(getProcessNodes('main')).toEqual(main)
  expect(getProcessNodes('sub')).toMatchObject([{}, { id: row.id, inputList: [{ value: 'changed' }] }])
})

test.each(['/api/robot/module/processModuleList', '/api/robot/process/process-json'])(
  'a page whose flow is not there, as %s has failed, asks for it again',
  async (path) => {
    const entry = { processId: 'sub', nodeId: row.id }
    const copied = { ...row, inputList: [{ key: 'text', value: 'copied' }] }
    const { smart, answers, usual } = await visit(entry, [copied], { [DETAIL]: oneVersion }, [row])
    answers[path] = new Error('Down')
    await openProject(useProcessStore().project)
    await expect(smart.load('77', 1)).rejects.toThrow()
    answers[path] = usual[path]
    await smart.load('77', 1)
    expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: 'set' }] })
  },
)

test.each([null, new Refusal('Gone', '404')])(
  'a row whose component is gone runs the new one',
  async (gone) => {
    const row = createNode('Smart.run_code.66')
    const { ask, smart, flow } = await visit({ nodeId: row.id }, [row], { [DETAIL]: gone })
    await smart.load('66', 1)
    await ask(withCode('a'))
    await smart.saveSmartComp()
    expect(flow.nodes).toMatchObject([{ id: row.id, key: 'Smart.run_code.77' }])
  },
)

test('only what somebody has written holds the page, and a step back that was refused can be taken again', async () => {
  const routes = ['home', SMARTCOMPONENT].map((name) => ({ path: `/${name}`, name, component: {} }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  setRouter(router)
  for (const { path } of routes) await router.push(path)
  const { chat, leave } = await visit()
  chat.prompt.value = questionTemplates[0]?.createPrompt() ?? createPromptDocument()
  expect(hasUnsavedWork()).toBe(false)

  const closeForm = registerUnsavedWork({ isDirty: () => true })
  await leave()
  expect(getCurrentRoute().name).toBe(SMARTCOMPONENT)
  closeForm()
  await leave()
  expect(getCurrentRoute().name).toBe('home')
})

test.each([
  ['comes back', { code: 'stored', input: 'one' }, 'typed'],
  ['yields to code that was written elsewhere', { code: 'theirs', input: 'one' }, 'theirs'],
  ['yields to a value that was set elsewhere', { code: 'stored', input: 'two' }, 'stored'],
])('what is unsaved when the session runs out %s', async (_, since, shown) => {
  const node = createNode('Smart.run_code.77', 'one')
  const detailOf = (smartCode: string) => ({
    detail: { versionList: [{ version: 1, smartCode, detail: { chatHistory: [] } }] },
  })
  const { smart, chat, answers, stored } = await visit({ nodeId: node.id }, [node], {
    [DETAIL]: detailOf('stored'),
  })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  await smart.load('77', 1)
  smart.workingCode.value = 'typed'
  chat.prompt.value = createPromptDocument([textNode('question')])
  storeAndReportPageWork()

  answers[DETAIL] = detailOf(since.code)
  stored.set('main', JSON.stringify([{ ...node, inputList: [{ key: 'text', value: since.input }] }]))
  await openProject(useProcessStore().project)
  const later = enter({ nodeId: node.id })
  await later.smart.load('77', 1)
  await later.restoreUnsavedWork()
  expect(later.smart.workingCode.value).toBe(shown)
  expect(isEmptyPrompt(later.chat.prompt.value)).toBe(shown !== 'typed')
})

test('changed code reaches the row of the same version, which keeps its id, its flags and its variable', async () => {
  const { ask, smart, flow } = await visit({ newIndex: 1 })
  await ask(withCode('a'))
  const id = (await smart.saveSmartComp()) ?? ''
  flow.setNodeFlag([id], 'breakpoint', true)
  smart.workingCode.value = 'changed'
  await smart.saveCode()
  await smart.saveSmartComp()
  expect(flow.nodeAt(1)).toMatchObject({
    id,
    title: 'changed',
    alias: 'a',
    breakpoint: true,
    outputList: [{ value: [{ value: 'sum_1' }] }],
  })
})

test('changed code and a new answer keep the values that the user has set, where they still fit', async () => {
  const text = { types: 'Str', formType: { type: 'INPUT' } }
  const choice = { formType: { type: 'SELECT' } }
  const options = ['csv', 'json', 'xml'].map((value) => ({ label: value, value }))
  const metas: Record<string, object[]> = {
    first: [
      { key: 'text', ...text, value: 'sample' },
      { key: 'count', ...text, value: 'sample' },
      { key: 'format', ...choice, options, value: 'csv' },
      { key: 'target', ...choice, options, value: 'csv' },
    ],
    second: [
      { key: 'text', ...text, value: 'sample' },
      { key: 'count', ...text, types: 'Int', value: '1' },
      { key: 'format', ...choice, options: options.slice(0, 2), value: 'csv' },
      { key: 'target', ...choice, options: options.slice(0, 2), value: 'csv' },
      { key: 'new', ...text, value: 'sample' },
    ],
  }
  const delay = { key: '__delay_before__', formType: { type: 'INPUT' }, default: 0 }
  const { ask, smart } = await visit({}, undefined, {
    '/api/robot/atom-new/tree': JSON.stringify({ commonAdvancedParameter: [delay] }),
    '/scheduler/smart/code-to-meta': ({ code = '' }) => ({ title: code, inputList: metas[code] }),
  })
  const valuesOf = (version: Partial<ParameterLists> = {}) =>
    Object.fromEntries(getAllParameters(version).map(({ key, value }) => [key, value]))
  const set = { text: 'mine', count: 'many', format: 'json', target: 'xml', __delay_before__: '5' }
  await ask(withCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, set))

  const kept = {
    text: 'mine',
    count: '1',
    format: 'json',
    target: 'csv',
    new: 'sample',
    __delay_before__: '5',
  }
  await ask(withCode('second'))
  expect(valuesOf(smart.editingSmartComp.value)).toEqual(kept)
  smart.switchToVersion(1)
  smart.workingCode.value = 'second'
  await smart.saveCode()
  expect(valuesOf(smart.editingSmartComp.value)).toEqual(kept)
})

test('a sample that the user has never touched gives way to that of the new code', async () => {
  const text = (value: string) => [{ type: 'other', value }]
  const unreadable = new Set<string>()
  const { ask, smart, saves, flow, answers, toasts } = await visit({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': ({ code = '' }) =>
      unreadable.has(code)
        ? new Refusal('No function')
        : {
            title: code,
            inputList: ['column', 'typed', 'changed'].map((key) => ({
              key,
              formType: { type: 'INPUT' },
              value: text(code),
            })),
          },
  })
  const shown = ({ editingSmartComp } = smart) => editingSmartComp.value?.inputList?.map(({ value }) => value)
  await ask(withCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, { typed: text('mine') }))
  await ask(withCode('second'))
  expect(shown()).toEqual([text('second'), text('mine'), text('second')])

  const nodeId = (await smart.saveSmartComp()) ?? ''
  flow.setFormItemValue('changed', text('in the flow'), nodeId)
  answers[DETAIL] = saves.at(-1)
  const later = enter({ nodeId }).smart
  await later.load('77', 2)
  later.workingCode.value = 'third'
  await later.saveCode()
  const kept = [text('third'), text('mine'), text('in the flow')]
  expect(shown(later)).toEqual(kept)

  // Without a description of the old code, sample values can't be told from values that the user has set. So
  // all values are kept.
  unreadable.add('third')
  later.workingCode.value = 'fourth'
  await later.saveCode()
  expect([shown(later), toasts]).toEqual([kept, []])
})

test('what is typed while the component is saved reaches its row', async () => {
  const { ask, smart, answers, flow } = await visit({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': { title: 'Sum', inputList: [{ key: 'text', value: '' }] },
  })
  await ask(withCode('a'))
  let text = ''
  answers['/api/robot/smart/save'] = () => {
    if (text.length < 3) text += 'x'
    smart.changeVersion(1, (version) => replaceParameterValues(version, { text }))
    return { smartId: '77' }
  }
  await smart.saveSmartComp()
  expect([smart.hasUnsaved(), flow.nodes[0]?.inputList]).toEqual([false, [{ key: 'text', value: 'xxx' }]])
})

test('a version whose code could not be described is described when it is saved, or that is refused', async () => {
  const describe = ({ code = '' }) => ({ title: code, inputList: [{ key: 'text', value: `sample ${code}` }] })
  const { ask, smart, answers, flow } = await visit({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': describe,
  })
  await ask(withCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, { text: 'mine' }))
  answers['/scheduler/smart/code-to-meta'] = new Error('Down')
  await ask(withCode('second'))
  await expect(smart.saveSmartComp()).rejects.toThrow()
  expect(flow.nodes).toHaveLength(2)

  answers['/scheduler/smart/code-to-meta'] = describe
  await smart.saveSmartComp()
  expect(smart.editingSmartComp.value?.title).toBe('second')
  expect(flow.nodes[0]).toMatchObject({ version: 2, inputList: [{ key: 'text', value: 'mine' }] })
})

test('code that the engine cannot describe is run as the former version was, and the next one keeps what was set', async () => {
  const { ask, smart, flow, toasts } = await visit({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': ({ code = '' }) =>
      code === 'broken'
        ? new Refusal('Line 1 is wrong')
        : {
            title: code,
            src: 'f',
            inputList: ['set', 'left'].map((key) => ({ key, value: `sample ${code}` })),
          },
  })
  await ask(withCode('broken'))
  await smart.saveSmartComp({ isTrial: true })
  expect(flow.nodes[0]).toMatchObject({
    version: 1,
    alias: t('smartComponent.smartComponent'),
    inputList: [],
  })

  await ask(withCode('good'))
  smart.changeVersion(2, (version) => replaceParameterValues(version, { set: 'mine' }))
  await ask(withCode('broken'))
  toasts.length = 0
  await smart.saveSmartComp({ isTrial: true })
  expect(flow.nodes[0]).toMatchObject({ version: 3, alias: 'good', inputList: [{ value: 'mine' }, {}] })
  expect([smart.editingSmartComp.value?.src, toasts]).toEqual(['f', []])
  await expect(smart.saveSmartComp()).rejects.toThrow()

  await ask(withCode('mended'))
  expect(smart.editingSmartComp.value?.inputList).toMatchObject([
    { value: 'mine' },
    { value: 'sample mended' },
  ])
})

test.each([
  ['whose end is awaited', () => ''],
  ['whose page has to go before', storeAndReportPageWork],
])('a trial run, %s, runs a row that is disabled, and leaves it so', async (_, meanwhile) => {
  const node = { ...createNode('Smart.run_code.77'), disabled: true }
  const seen: unknown[] = []
  const { smart, flow, storedNodes } = await visit({ nodeId: node.id }, [node, createNode()], {
    [DETAIL]: { detail: { versionList: [{ version: 1, title: 'Sum', detail: { chatHistory: [] } }] } },
    '/scheduler/executor/run': () => {
      seen.push(storedNodes()[0]?.disabled)
      meanwhile()
      seen.push(flow.nodes[0]?.disabled)
      return new Refusal('Busy')
    },
  })
  await smart.load('77', 1)
  await useTrialRun(smart, createPackageCheckContext()).run()
  const isKept = meanwhile === storeAndReportPageWork || undefined
  expect([...seen, flow.nodes[0]?.disabled, storedNodes()[0]?.disabled]).toEqual([
    undefined,
    isKept,
    true,
    true,
  ])
  // There is only one undo step: the change that was made when the smart component was saved.
  useProjectDocStore().undo()
  expect(flow.nodes[0]).toEqual(node)
})

test('Run installs what is lacking, and stops while something is', async () => {
  const { ask, smart, saves, streams } = await visit()
  await ask(withCode('a'))
  const startRun = vi.spyOn(useEditorRunStore(), 'startRun').mockReturnValue()
  const packages = createPackageCheckContext()
  const { run } = useTrialRun(smart, packages)
  void packages.setPackages(['Pandas', 'one', 'two'])

  streams.push(['[DONE]'], ['ends without a word'])
  await run()
  expect([packages.lackPackages.value, saves, startRun.mock.calls]).toEqual([['two'], [], []])

  streams.push(['[DONE]'])
  await run()
  expect([packages.isInstallCompleted.value, packages.initialLackPackages.value]).toEqual([
    true,
    ['one', 'two'],
  ])
  expect(startRun).toHaveBeenCalledOnce()
})

test.each([
  [
    'File "smart_1.py", line 3\nFile "smart_1.py", Line 12\nFile "lib.py", line 9',
    '执行错误 no key',
    'no key',
  ],
  ['File "smart_1.py", line 12', 'a < b', 'a < b'],
  ['File "lib.py", line 9', '执行错误 no key', undefined],
])('an error with the traceback %j is told by its own line', (error_traceback, content, errorMessage) => {
  const line = { id: '', position: 0, logLevel: 'error', logType: 'code', content, error_traceback } as const
  expect(
    findRepairableErrors([line, { ...line, logType: 'flow' }]).map((error) => error.formattedContent),
  ).toEqual([errorMessage ? t('smartComponent.sourceCodeError', { lineNumber: 12, errorMessage }) : content])
})
