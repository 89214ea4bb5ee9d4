/*
 * Tests the state behind the smart component page without rendering the page: the versions of the
 * code, the chat that creates them, saving, trial runs and the protection of unsaved work.
 * `openPage` opens a fake robot whose answers stand in for the services, and creates the state. A
 * test then queues answers of the language model with `ask`, edits `workingCode` or a version, and
 * saves. It compares the page state, the requests recorded in `saves` and `questions`, and the
 * actions in `flow`. Some tests create a second page state over the same robot, which acts as a
 * reloaded page.
 */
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

// With `spy`, the module keeps its real functions, but a test can replace one of them, such as
// `reLogin`. In a browser, `vi.spyOn` can't do this for the exports of a module.
vi.mock('@/foundation/transport/env', { spy: true })

const DETAIL = '/api/robot/smart/detail/all'

const createStreamEvent = (content: string) => JSON.stringify({ choices: [{ delta: { content } }] })
/**
 * A complete answer consists of text, a closed `smart_code` block and the end marker `[DONE]`.
 * Tests of broken answers leave out one of these parts.
 */
const answerWithCode = (code: string) => [
  createStreamEvent(`Here\n\`\`\`smart_code\n${code}\n\`\`\``),
  '[DONE]',
]

/**
 * No component owns this state, so an effect scope does, and it is stopped after the test. The
 * function doesn't open a robot. A second call in a test therefore sees the same robot with fresh
 * page state, as after a reload.
 */
function createPageState(entry: Parameters<typeof createSmartComp>[0]) {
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
async function openPage(
  entry: Parameters<typeof createSmartComp>[0] = {},
  main = [createNode(), createNode()],
  additionalAnswers: Record<string, unknown> = {},
  sub: SavedNode[] = [],
) {
  // Collects the bodies of the save requests in their order. The fake server answers each one with
  // the id 77, even if the request already contains an id.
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
      ...additionalAnswers,
    },
  )
  const streams: string[][] = []
  const questions: SmartChatRequest[] = []
  // Each request takes the next list from `streams`, whether the chat or the installation of a
  // package sends it. If the list is empty, the answer is the status 500. That is why `ask`
  // without events plays a server error.
  vi.spyOn(window, 'fetch').mockImplementation(async (_, request) => {
    questions.push(JSON.parse(String(request?.body)))
    const events = streams.shift()?.map((data) => `data: ${data}\n\n`)
    return new Response(events?.join(''), {
      status: events ? 200 : 500,
      headers: { 'Content-Type': 'text/event-stream' },
    })
  })

  const { smart, chat, leave } = createPageState(entry)

  function ask(events?: string[]): Promise<void> {
    if (events) streams.push(events)
    return chat.sendChat(createPromptDocument([textNode('question')]))
  }
  return { ...robot, smart, chat, leave, ask, saves, streams, questions }
}

test('a chat request contains the history only once, and not again in each earlier question', async () => {
  const { ask, questions } = await openPage()
  for (const code of ['a', 'b', 'c']) await ask(answerWithCode(code))
  // `toMatchObject` accepts only an empty array for `chatHistory: []`. If earlier questions kept
  // their own history, the third request would contain the first question a second time inside the
  // second one, and requests would grow with each question.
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
  ['the stream ends without "[DONE]"', answerWithCode('a').slice(0, 1)],
  ['the server returns an error', undefined],
])(
  "if the language model's answer is incomplete or missing (%s), the chat shows an error",
  async (_, events) => {
    const { ask, chat, smart } = await openPage()
    await ask(events)
    expect(chat.turns.value.at(-1)?.content).toEqual({ text: t('smartComponent.requestFailed') })
    // An event that isn't JSON is skipped, and the rest of the answer still counts. The new
    // version has number 1, so the failed answer hasn't used up a number.
    await ask(['no JSON', ...answerWithCode('b')])
    expect(smart.versionList.value).toMatchObject([{ version: 1, smartCode: 'b' }])
  },
)

test('if the session has expired, a question to the language model opens the sign-in page', async () => {
  const { ask } = await openPage()
  const signIn = vi.mocked(reLogin).mockReturnValue()
  const refusal = { code: '401', message: 'Sign in again' }
  // The refusal arrives as JSON with the status 200 instead of a stream, so the status alone
  // doesn't reveal it. This one answer goes before the general fake of `fetch`, and `ask` needs no
  // events.
  vi.mocked(window.fetch).mockResolvedValueOnce(Response.json(refusal))
  await ask()
  expect(signIn).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ data: refusal }))
})

test("if the language model's answer ends in the middle of the code, no new version is created", async () => {
  const { ask, chat, smart } = await openPage()
  // The stream ends properly with `[DONE]`, but the code block is never closed. The end marker
  // alone therefore doesn't prove that the code is complete.
  await ask([createStreamEvent('Here\n```smart_code\nprint('), '[DONE]'])
  expect(chat.turns.value.at(-1)?.content).toEqual({
    text: `Here\n\n${t('smartComponent.answerBrokenOff')}`,
  })
  expect(smart.versionList.value).toEqual([])
})

test("if the language model answers without code, the user's unsaved code is kept", async () => {
  const { ask, smart } = await openPage()
  await ask(answerWithCode('a'))
  smart.workingCode.value = 'typed'
  await ask([createStreamEvent('Just words'), '[DONE]'])
  // The history has four entries, two questions and two answers. So the answer without code was
  // added to the version that is being edited, and `typed` stayed in the editor.
  expect([smart.workingCode.value, smart.editingSmartComp.value?.detail?.chatHistory?.length]).toEqual([
    'typed',
    4,
  ])
  await ask(answerWithCode('b'))
  expect(smart.workingCode.value).toBe('b')
})

test('if the user switches between versions of the code, the unsaved edits of each version are kept', async () => {
  const { ask, smart, saves } = await openPage()
  await ask(answerWithCode('a'))
  await smart.saveSmartComp()
  smart.workingCode.value = 'typed'
  await ask(answerWithCode('b'))
  await smart.saveSmartComp()
  // `isCodeDirty` looks only at the displayed version, here version 2, which is saved.
  // `hasUnsaved` also covers version 1, which still holds the edit `typed`.
  expect([smart.isCodeDirty.value, smart.hasUnsaved()]).toEqual([false, true])
  smart.switchToVersion(1)
  expect([smart.workingCode.value, smart.isCodeDirty.value]).toEqual(['typed', true])
  await smart.saveCode()
  await smart.saveSmartComp()
  // `saveCode` puts the edit into version 1 itself. No third version is created, and version 2
  // stays as it was.
  expect(saves.at(-1)?.detail.versionList.map(({ smartCode }) => smartCode)).toEqual(['typed', 'b'])
  expect(smart.hasUnsaved()).toBe(false)
})

test('if a new smart component is saved twice at the same time, only one component is created', async () => {
  const { ask, smart, saves, flow } = await openPage({ newIndex: 0 })
  await ask(answerWithCode('a'))
  await ask(answerWithCode('b'))
  const outputList = [{ key: 'sum', value: [{ type: 'var', value: 'mine' }] }]
  smart.changeVersion(2, (version) => ({ ...version, alias: 'Mine', outputList }))
  await Promise.all([smart.saveSmartComp(), smart.saveSmartComp()])

  // An empty id asks the server for a new component, and the later requests carry the id from the
  // first answer. If both calls sent an empty id, two components would be created.
  expect(saves.map(({ smartId }) => smartId)).toEqual(['', '77', '77'])
  // The keys contain the id of the component, which is known only after the first answer. So a
  // further request has to store them.
  expect(saves[1]?.detail.versionList.map(({ key }) => key)).toEqual([
    'Smart.run_code.77',
    'Smart.run_code.77',
  ])
  // The two empty objects are the actions that the flow had from the start. Exactly one action was
  // added, at index 0 as `newIndex` demands.
  expect(flow.nodes).toMatchObject([
    { key: 'Smart.run_code.77', version: 2, alias: 'Mine', outputList },
    {},
    {},
  ])
})

test.each([
  ['the selected action', 'second'],
  ['the first action, because none is selected', ''],
])(
  'if two actions use the same smart component, a changed parameter affects only one action (%s)',
  async (_, chosen) => {
    const nodes = ['first', 'second'].map((text) => createNode('Smart.run_code.77', text))
    const place = chosen ? 1 : 0
    const version = { version: 1, title: 'Sum', smartType: 'data_process', detail: {} }
    const { smart, flow } = await openPage({ nodeId: chosen ? nodes[1]?.id : undefined }, nodes, {
      [DETAIL]: {
        detail: { versionList: [{ ...version, inputList: [{ key: 'text' }] }] },
      },
    })
    await smart.load('77', 1)
    // The stored version has no value for `text`, so the displayed value must come from an action:
    // `second` if that one is selected, and `first` without a selection.
    expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: chosen || 'first' }] })
    smart.changeVersion(1, (entry) => ({ ...entry, inputList: [{ key: 'text', value: 'changed' }] }))
    await smart.saveSmartComp()
    // `with` returns a copy in which only the action at `place` differs. The comparison therefore
    // fails if the other action with the same key changes too.
    expect(flow.nodes).toEqual(
      nodes.with(
        place,
        expect.objectContaining({ id: nodes[place]?.id, inputList: [{ key: 'text', value: 'changed' }] }),
      ),
    )
  },
)

test('after a reload, the page opens the version of the smart component that the flow uses', async () => {
  const row = { ...createNode('Smart.run_code.77'), version: 2 }
  const versionList = [1, 2, 3].map((version) => ({ version, title: 'Sum' }))
  const { smart } = await openPage({ nodeId: row.id }, [row], { [DETAIL]: { detail: { versionList } } })
  const process = useProcessStore()
  const { activeProcessId } = process
  process.activeProcessId = ''
  // The list of the robot's flows arrives later than the smart component.
  setTimeout(() => (process.activeProcessId = activeProcessId), 200)
  // The call asks for version 1, but the action in the flow uses version 2, which wins. Loading
  // must wait for the active flow: a search for the action before the timer fires would find
  // nothing and display version 1.
  await smart.load('77', 1)
  expect(smart.editingSmartComp.value?.version).toBe(2)
})

const row = createNode('Smart.run_code.77', 'set')
const oneVersion = { detail: { versionList: [{ version: 1, title: 'Sum', inputList: [{ key: 'text' }] }] } }

test.each([
  // Both flows contain an action with this id, because copying a flow doesn't change the ids of its actions.
  ['flow and action', { processId: 'sub', nodeId: row.id }, [row]],
  ['only the action', { nodeId: row.id }, [createNode()]],
  ['none', {}, [createNode()]],
])(
  'saving a smart component updates the action that uses the component (ids in the URL: %s)',
  async (_, entry, main) => {
    const { smart } = await openPage(entry, main, { [DETAIL]: oneVersion }, [createNode(), row])
    await smart.load('77', 1)
    // In the third row, the URL names neither flow nor action. The action is then found by the key
    // of the component, although it is in a flow that isn't open.
    expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: 'set' }] })
    smart.changeVersion(1, (version) => replaceParameterValues(version, { text: 'changed' }))
    // Open another flow, as a debug run does when it reaches that flow.
    useProcessStore().openProcess('main')
    await smart.saveSmartComp()
    const { getProcessNodes } = useProjectDocStore()
    // In the first row, `main` contains an action with the same id. It must stay unchanged, so the
    // id of the action alone doesn't decide where the page saves.
    expect(getProcessNodes('main')).toEqual(main)
    expect(getProcessNodes('sub')).toMatchObject([{}, { id: row.id, inputList: [{ value: 'changed' }] }])
  },
)

test.each(['/api/robot/module/processModuleList', '/api/robot/process/process-json'])(
  'if the request %s fails, the smart component can be opened at the second attempt',
  async (path) => {
    const entry = { processId: 'sub', nodeId: row.id }
    // This action in `main` has the same id as `row` in `sub`. If the page used the wrong flow
    // after the failed request, it would display `copied` instead of `set`.
    const copied = { ...row, inputList: [{ key: 'text', value: 'copied' }] }
    const { smart, answers, usual } = await openPage(entry, [copied], { [DETAIL]: oneVersion }, [row])
    answers[path] = new Error('Down')
    // The project is opened again after the answer was broken, so that its data is requested anew.
    // The first `load` must then reject, and must not leave a state behind that spoils the second
    // one.
    await openProject(useProcessStore().project)
    await expect(smart.load('77', 1)).rejects.toThrow()
    answers[path] = usual[path]
    await smart.load('77', 1)
    expect(smart.editingSmartComp.value).toMatchObject({ inputList: [{ value: 'set' }] })
  },
)

test.each([null, new Refusal('Gone', '404')])(
  "if an action's smart component was deleted, saving code creates a new component (response: %j)",
  async (response) => {
    const row = createNode('Smart.run_code.66')
    const { ask, smart, flow } = await openPage({ nodeId: row.id }, [row], { [DETAIL]: response })
    await smart.load('66', 1)
    await ask(answerWithCode('a'))
    await smart.saveSmartComp()
    // Both responses mean that component 66 no longer exists, and `load` must not reject because
    // of them. The action keeps its id and place in the flow, and only its key changes to the new
    // component.
    expect(flow.nodes).toMatchObject([{ id: row.id, key: 'Smart.run_code.77' }])
  },
)

test('if an open form prevents the user from leaving the page, the user can leave after closing the form', async () => {
  const routes = ['home', SMARTCOMPONENT].map((name) => ({ path: `/${name}`, name, component: {} }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  setRouter(router)
  for (const { path } of routes) await router.push(path)
  const { chat, leave } = await openPage()
  // An unchanged question from a template doesn't count as unsaved work. So the form registered
  // below is the only thing that can hold the user back.
  chat.prompt.value = questionTemplates[0]?.createPrompt() ?? createPromptDocument()
  expect(hasUnsavedWork()).toBe(false)

  const closeForm = registerUnsavedWork({ isDirty: () => true })
  // The form refuses, so the route stays the same. This attempt must not block the next call of
  // `leave`.
  await leave()
  expect(getCurrentRoute().name).toBe(SMARTCOMPONENT)
  closeForm()
  await leave()
  expect(getCurrentRoute().name).toBe('home')
})

test.each([
  ['no newer changes', { code: 'stored', input: 'one' }, 'typed'],
  ['newer code', { code: 'theirs', input: 'one' }, 'theirs'],
  ['newer parameter value', { code: 'stored', input: 'two' }, 'stored'],
])(
  'after an expired session, unsaved code is restored unless the server has newer changes (%s)',
  async (_, newerState, shown) => {
    const node = createNode('Smart.run_code.77', 'one')
    const detailOf = (smartCode: string) => ({
      detail: { versionList: [{ version: 1, smartCode, detail: { chatHistory: [] } }] },
    })
    const { smart, chat, answers, stored } = await openPage({ nodeId: node.id }, [node], {
      [DETAIL]: detailOf('stored'),
    })
    useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
    await smart.load('77', 1)
    smart.workingCode.value = 'typed'
    chat.prompt.value = createPromptDocument([textNode('question')])
    storeAndReportPageWork()

    answers[DETAIL] = detailOf(newerState.code)
    // `stored` is what the fake server holds for the flow. The project is opened again below,
    // because the page would otherwise still see the old parameter value.
    stored.set('main', JSON.stringify([{ ...node, inputList: [{ key: 'text', value: newerState.input }] }]))
    await openProject(useProcessStore().project)
    const reopenedPage = createPageState({ nodeId: node.id })
    await reopenedPage.smart.load('77', 1)
    await reopenedPage.restoreUnsavedWork()
    // In the third row, the code on the server is unchanged and only the parameter in the flow is
    // newer. That is enough to drop the unsaved code, so `stored` is displayed.
    expect(reopenedPage.smart.workingCode.value).toBe(shown)
    // Code and question are restored together or not at all: the question field is empty whenever
    // `typed` wasn't restored.
    expect(isEmptyPrompt(reopenedPage.chat.prompt.value)).toBe(shown !== 'typed')
  },
)

test('if the code of a smart component is changed, the action in the flow keeps its id and breakpoint', async () => {
  const { ask, smart, flow } = await openPage({ newIndex: 1 })
  await ask(answerWithCode('a'))
  const id = (await smart.saveSmartComp()) ?? ''
  flow.setNodeFlag([id], 'breakpoint', true)
  smart.workingCode.value = 'changed'
  await smart.saveCode()
  await smart.saveSmartComp()
  // The title follows the new code, while the alias keeps the title of the first code. Id and
  // breakpoint belong to the action in the flow, so saving must update this action instead of
  // replacing it by a new one.
  expect(flow.nodeAt(1)).toMatchObject({
    id,
    title: 'changed',
    alias: 'a',
    breakpoint: true,
    outputList: [{ value: [{ value: 'sum_1' }] }],
  })
})

test('if the code changes, all parameter values set by the user that are still valid are kept', async () => {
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
  // This parameter comes from the list that all actions share, and the descriptions in `metas`
  // don't mention it. Its value must survive a change of code nevertheless.
  const delay = { key: '__delay_before__', formType: { type: 'INPUT' }, default: 0 }
  const { ask, smart } = await openPage({}, undefined, {
    '/api/robot/atom-new/tree': JSON.stringify({ commonAdvancedParameter: [delay] }),
    '/scheduler/smart/code-to-meta': ({ code = '' }) => ({ title: code, inputList: metas[code] }),
  })
  const valuesOf = (version: Partial<ParameterLists> = {}) =>
    Object.fromEntries(getAllParameters(version).map(({ key, value }) => [key, value]))
  const set = { text: 'mine', count: 'many', format: 'json', target: 'xml', __delay_before__: '5' }
  await ask(answerWithCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, set))

  // `text` has the same type as before and keeps its value. `count` has changed from `Str` to
  // `Int`, so `many` gives way to the default `1`. `json` is still among the options, but `xml`
  // isn't, so `target` returns to `csv`.
  const kept = {
    text: 'mine',
    count: '1',
    format: 'json',
    target: 'csv',
    new: 'sample',
    __delay_before__: '5',
  }
  await ask(answerWithCode('second'))
  expect(valuesOf(smart.editingSmartComp.value)).toEqual(kept)
  smart.switchToVersion(1)
  // Typing the code by hand in version 1 must have the same result as receiving it from the
  // language model, which created version 2 above.
  smart.workingCode.value = 'second'
  await smart.saveCode()
  expect(valuesOf(smart.editingSmartComp.value)).toEqual(kept)
})

test("if the code changes, parameters that the user hasn't set get the default values of the new code", async () => {
  const text = (value: string) => [{ type: 'other', value }]
  const unreadable = new Set<string>()
  // The default value of each parameter is the code itself. A value such as `second` therefore
  // shows from which code it comes.
  const { ask, smart, saves, flow, answers, toasts } = await openPage({ newIndex: 0 }, undefined, {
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
  await ask(answerWithCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, { typed: text('mine') }))
  await ask(answerWithCode('second'))
  expect(shown()).toEqual([text('second'), text('mine'), text('second')])

  const nodeId = (await smart.saveSmartComp()) ?? ''
  // This value is changed in the flow, outside the page. The reopened page must treat it like a
  // value that the user has set in the page.
  flow.setFormItemValue('changed', text('in the flow'), nodeId)
  answers[DETAIL] = saves.at(-1)
  const reopenedPage = createPageState({ nodeId }).smart
  await reopenedPage.load('77', 2)
  reopenedPage.workingCode.value = 'third'
  await reopenedPage.saveCode()
  // `column` still had the default of the old code, `second`, and so gets the new default `third`.
  // The other two differ from the old default and are kept.
  const kept = [text('third'), text('mine'), text('in the flow')]
  expect(shown(reopenedPage)).toEqual(kept)

  // Without a description of the old code, sample values can't be told from values that the user has set. So
  // all values are kept.
  unreadable.add('third')
  reopenedPage.workingCode.value = 'fourth'
  await reopenedPage.saveCode()
  expect([shown(reopenedPage), toasts]).toEqual([kept, []])
})

test('if a parameter is changed while the smart component is being saved, the flow gets the new value', async () => {
  const { ask, smart, answers, flow } = await openPage({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': { title: 'Sum', inputList: [{ key: 'text', value: '' }] },
  })
  await ask(answerWithCode('a'))
  let text = ''
  // The parameter changes during the first three requests, from `x` to `xxx`, and then stays the
  // same. Saving must go on until a request contains the latest value. Without the limit of three,
  // the value would change during each request and saving would never come to rest.
  answers['/api/robot/smart/save'] = () => {
    if (text.length < 3) text += 'x'
    smart.changeVersion(1, (version) => replaceParameterValues(version, { text }))
    return { smartId: '77' }
  }
  await smart.saveSmartComp()
  expect([smart.hasUnsaved(), flow.nodes[0]?.inputList]).toEqual([false, [{ key: 'text', value: 'xxx' }]])
})

test("if the engine can't read the parameters of the code, the smart component isn't saved", async () => {
  const describe = ({ code = '' }) => ({ title: code, inputList: [{ key: 'text', value: `sample ${code}` }] })
  const { ask, smart, answers, flow } = await openPage({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': describe,
  })
  await ask(answerWithCode('first'))
  smart.changeVersion(1, (version) => replaceParameterValues(version, { text: 'mine' }))
  answers['/scheduler/smart/code-to-meta'] = new Error('Down')
  // The new code becomes version 2 although its parameters can't be read. Only saving is refused,
  // and the two actions in the flow remain the only ones.
  await ask(answerWithCode('second'))
  await expect(smart.saveSmartComp()).rejects.toThrow()
  expect(flow.nodes).toHaveLength(2)

  answers['/scheduler/smart/code-to-meta'] = describe
  await smart.saveSmartComp()
  expect(smart.editingSmartComp.value?.title).toBe('second')
  // The second attempt to save reads the parameters again. The value `mine` was set in version 1
  // and must reach version 2, although the first attempt to describe that version failed.
  expect(flow.nodes[0]).toMatchObject({ version: 2, inputList: [{ key: 'text', value: 'mine' }] })
})

test("if the parameters of new code can't be read, a trial run uses the previous version's parameters", async () => {
  const { ask, smart, flow, toasts } = await openPage({ newIndex: 0 }, undefined, {
    '/scheduler/smart/code-to-meta': ({ code = '' }) =>
      code === 'broken'
        ? new Refusal('Line 1 is wrong')
        : {
            title: code,
            src: 'f',
            inputList: ['set', 'left'].map((key) => ({ key, value: `sample ${code}` })),
          },
  })
  await ask(answerWithCode('broken'))
  await smart.saveSmartComp({ isTrial: true })
  // No earlier version exists here, so the action gets a general name and no parameters. The trial
  // run is still possible.
  expect(flow.nodes[0]).toMatchObject({
    version: 1,
    alias: t('smartComponent.smartComponent'),
    inputList: [],
  })

  await ask(answerWithCode('good'))
  smart.changeVersion(2, (version) => replaceParameterValues(version, { set: 'mine' }))
  await ask(answerWithCode('broken'))
  // Earlier steps may have shown messages. After this, the list contains only those of the trial
  // save, and there must be none.
  toasts.length = 0
  await smart.saveSmartComp({ isTrial: true })
  // The action runs the code of version 3, but name and parameters come from version 2, including
  // `mine`.
  expect(flow.nodes[0]).toMatchObject({ version: 3, alias: 'good', inputList: [{ value: 'mine' }, {}] })
  expect([smart.editingSmartComp.value?.src, toasts]).toEqual(['f', []])
  // Only a trial accepts borrowed parameters. An ordinary save of the same version must still
  // reject.
  await expect(smart.saveSmartComp()).rejects.toThrow()

  await ask(answerWithCode('mended'))
  // `set` keeps the user's value across the version that couldn't be read. `left` was never set,
  // so it takes the default of the mended code.
  expect(smart.editingSmartComp.value?.inputList).toMatchObject([
    { value: 'mine' },
    { value: 'sample mended' },
  ])
})

test.each([
  ['no', () => ''],
  ['yes', storeAndReportPageWork],
])(
  'a disabled action is enabled only while a trial run starts (session expires during the start: %s)',
  async (_, doDuringStart) => {
    const node = { ...createNode('Smart.run_code.77'), disabled: true }
    const seen: unknown[] = []
    const { smart, flow, storedNodes } = await openPage({ nodeId: node.id }, [node, createNode()], {
      [DETAIL]: { detail: { versionList: [{ version: 1, title: 'Sum', detail: { chatHistory: [] } }] } },
      '/scheduler/executor/run': () => {
        // When the run request arrives, the stored flow must already contain the enabled action.
        // The second entry is read after the session may have expired: storing the page work then
        // must put `disabled` back at once, before the request has ended.
        seen.push(storedNodes()[0]?.disabled)
        doDuringStart()
        seen.push(flow.nodes[0]?.disabled)
        return new Refusal('Busy')
      },
    })
    await smart.load('77', 1)
    await useTrialRun(smart, createPackageCheckContext()).run()
    // `|| undefined` turns false into undefined, because an enabled action has no `disabled` flag
    // at all.
    const isKept = doDuringStart === storeAndReportPageWork || undefined
    expect([...seen, flow.nodes[0]?.disabled, storedNodes()[0]?.disabled]).toEqual([
      undefined,
      isKept,
      true,
      true,
    ])
    // There is only one undo step: the change that was made when the smart component was saved.
    useProjectDocStore().undo()
    // One undo leads back to the original action. If enabling and disabling it were undo steps
    // too, this would stop at a state in between.
    expect(flow.nodes[0]).toEqual(node)
  },
)

test('a trial run starts only after all missing Python packages have been installed', async () => {
  const { ask, smart, saves, streams } = await openPage()
  await ask(answerWithCode('a'))
  const startRun = vi.spyOn(useEditorRunStore(), 'startRun').mockReturnValue()
  const packages = createPackageCheckContext()
  const { run } = useTrialRun(smart, packages)
  // `Pandas` counts as installed although the robot's list spells it `pandas`, so only `one` and
  // `two` are missing. The check isn't awaited here, and `run` must cope with that.
  void packages.setPackages(['Pandas', 'one', 'two'])

  // The first stream ends with `[DONE]`, so `one` is installed. The second lacks the marker, which
  // counts as a failure. The run must then neither save the component nor start.
  streams.push(['[DONE]'], ['ends without a word'])
  await run()
  expect([packages.lackPackages.value, saves, startRun.mock.calls]).toEqual([['two'], [], []])

  streams.push(['[DONE]'])
  await run()
  // The second run installs only `two`, for which one stream is enough. `initialLackPackages`
  // still names both packages that were missing at first.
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
])(
  "the error message contains a line number only if the traceback names the component's file: %j",
  (error_traceback, content, errorMessage) => {
    const line = {
      id: '',
      position: 0,
      logLevel: 'error',
      logType: 'code',
      content,
      error_traceback,
    } as const
    // Two log lines go in and one error comes out, because the line of type `flow` is left out. In
    // the first row, the last line number given for `smart_1.py` counts, in either spelling of
    // `Line`, and the 9 of `lib.py` is ignored. Without a number, the content stays as it is,
    // including its prefix.
    expect(
      findRepairableErrors([line, { ...line, logType: 'flow' }]).map((error) => error.formattedContent),
    ).toEqual([
      errorMessage ? t('smartComponent.sourceCodeError', { lineNumber: 12, errorMessage }) : content,
    ])
  },
)
