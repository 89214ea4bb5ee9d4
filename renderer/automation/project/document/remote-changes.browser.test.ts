import { isNull, omitBy } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { Refusal } from '@/account/fake-service'
import type { SavedNode } from '@/automation/flow/flow-node'
import { createDeferred } from '@/foundation/helpers/promises'
import { createNode, openFakeRobot, type RequestFields } from '../fake-robot'
import { useModuleStore } from './module-store'
import { removeProcessOrModule } from './process-actions'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'
import { useVariableStore } from './variable-store'

vi.mock('@/api/engine/auto-start')

const LIST = '/api/robot/module/processModuleList'
const LOAD = '/api/robot/process/process-json'
const OPEN = '/api/robot/module/open'
const SAVE = '/api/robot/process/save'
const SAVE_CODE = '/api/robot/module/save'

const textsOf = (nodes: readonly SavedNode[]) => nodes.map(({ inputList }) => inputList?.[0]?.value)

function letTimePass(): void {
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(now + 600_000)
}

/**
 * Opens a robot. The returned function `storeElsewhere` changes the stored version of a flow or Python
 * module, as if somebody had edited the robot on another computer.
 */
async function openTwice(special?: Record<string, unknown>) {
  const robot = await openFakeRobot(
    { main: [createNode('Common.print', 'ours')], sub: [createNode('Common.print', 'ours')], py: 'ours' },
    special,
  )
  const { stored, show } = robot
  await show('py')
  await show('main')
  const saving = useSavingStore()
  return {
    ...robot,
    saving,
    storeElsewhere(id: string, text = 'theirs') {
      stored.set(id, stored.get(id)!.replace('ours', text))
      return stored.get(id)
    },
    isStored: () =>
      saving.saveProject().then(
        () => true,
        () => false,
      ),
    isAsShown: () =>
      saving.saveBeforeRun().then(
        () => true,
        () => false,
      ),
    count: (...paths: string[]) => robot.asked.filter((path) => paths.includes(path)).length,
  }
}

test.each([false, true])('what nobody has changed here is never sent, after a pause: %s', async (isLater) => {
  const { storeElsewhere, stored, isStored, count, process, toasts } = await openTwice()
  const theirs = ['main', 'sub', 'py'].map((id) => storeElsewhere(id))
  if (isLater) letTimePass()
  const before = count(LOAD, OPEN, LIST)
  for (const id of ['main', 'sub', 'py']) {
    process.openProcess(id)
    expect(await isStored()).toBe(true)
  }
  expect([...stored.values()]).toEqual(theirs)
  expect([count(LOAD, OPEN, LIST) - before, toasts]).toEqual([0, []])
})

test('whoever comes back sees what is stored by then', async () => {
  const { storeElsewhere, flow, show, answers, usual, count } = await openTwice()
  for (const id of ['main', 'py']) storeElsewhere(id)
  letTimePass()
  // Simulate a computer that has just woken up and has no network yet.
  answers[LIST] = new Error('gone')
  const press = () => dispatchEvent(new KeyboardEvent('keydown'))
  await expect.poll(() => (press(), count(LIST))).toBeGreaterThan(2)
  answers[LIST] = usual[LIST]
  await expect.poll(() => (press(), textsOf(flow.nodes)), { timeout: 5000 }).toEqual(['theirs'])
  await show('py')
  expect(useModuleStore().pyCodeText).toBe('theirs')

  storeElsewhere('sub')
  const before = count(LIST, LOAD, OPEN)
  press()
  expect(count(LIST, LOAD, OPEN)).toBe(before)
})

test('without an answer about what is stored, a save has to wait, and a run only where something is unsaved', async () => {
  const { flow, answers, usual, isStored, isAsShown, stored } = await openTwice()
  letTimePass()
  const before = stored.get('main')
  answers[LOAD] = new Error('gone')
  expect(await isAsShown()).toBe(true)
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect([await isAsShown(), await isStored(), stored.get('main')]).toEqual([false, false, before])
  answers[LOAD] = usual[LOAD]
  expect(await isAsShown()).toBe(true)
})

/**
 * Returns a handler for fake requests. It rejects the requests for which `isMeant` returns true, or only the
 * first `times` of them. All other requests get the usual response.
 */
const refusing = (
  usual: unknown,
  isMeant: (fields: RequestFields) => boolean,
  refusal: Refusal,
  times = Infinity,
) => {
  let left = times
  return (fields: RequestFields) => {
    if (isMeant(fields) && left-- > 0) return refusal
    return typeof usual === 'function' ? Reflect.apply(usual, undefined, [fields]) : usual
  }
}

test.each([LIST, LOAD])('a short refusal of %s is no sign that nothing is newer', async (path) => {
  const { flow, storeElsewhere, answers, usual, isStored, storedNodes } = await openTwice()
  storeElsewhere('main')
  letTimePass()
  answers[path] = refusing(usual[path], () => true, new Refusal('Busy', '500'), 2)
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await isStored()).toBe(false)
  expect([textsOf(storedNodes()), textsOf(flow.nodes)]).toEqual([['theirs'], ['theirs']])
})

test('nothing newer is shown, and no run starts with it, before all has been read', async () => {
  const { flow, storeElsewhere, answers, usual, isAsShown } = await openTwice()
  storeElsewhere('main')
  letTimePass()
  answers[LOAD] = (fields: RequestFields) =>
    fields.processId === 'sub'
      ? new Error('timeout')
      : Reflect.apply(Object(usual[LOAD]), undefined, [fields])
  expect([await isAsShown(), textsOf(flow.nodes)]).toEqual([false, ['ours']])
  answers[LOAD] = usual[LOAD]
  expect([await isAsShown(), textsOf(flow.nodes)]).toEqual([false, ['theirs']])
  expect(await isAsShown()).toBe(true)
})

test('a process that alone stays refused is neither replaced nor saved until it can be read', async () => {
  const { flow, storeElsewhere, answers, usual, isStored, show, stored } = await openTwice()
  const theirs = ['main', 'sub'].map((id) => storeElsewhere(id))
  letTimePass()
  answers[LOAD] = refusing(usual[LOAD], ({ processId }) => processId === 'sub', new Refusal('Locked', '404'))
  await show('sub')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect([await isStored(), await isStored(), textsOf(flow.nodes)]).toEqual([false, false, ['typed']])
  expect(textsOf(useProjectDocStore().getProcessNodes('main'))).toEqual(['theirs'])
  answers[LOAD] = usual[LOAD]
  expect([await isStored(), textsOf(flow.nodes)]).toEqual([false, ['theirs']])
  expect([stored.get('main'), stored.get('sub')]).toEqual(theirs)
})

test('what is typed after a pause gives way to what was stored elsewhere, and undo brings it back', async () => {
  const { flow, storeElsewhere, storedNodes, isStored, count, toasts, saving } = await openTwice()
  storeElsewhere('main')
  letTimePass()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await isStored()).toBe(false)
  expect([textsOf(storedNodes()), textsOf(flow.nodes)]).toEqual([['theirs'], ['theirs']])
  expect(toasts.join()).toContain('"Main process" was changed elsewhere')
  expect([await isStored(), saving.hasReplacedChanges()]).toEqual([true, true])

  useProjectDocStore().undo()
  expect(saving.hasReplacedChanges()).toBe(false)
  expect(textsOf(flow.nodes)).toEqual(['typed'])
  const before = count(LOAD)
  for (const text of ['one', 'more']) {
    flow.setFormItemValue('text', text, flow.activeId!)
    expect(await isStored()).toBe(true)
  }
  expect([textsOf(storedNodes()), count(LOAD) - before]).toEqual([['more'], 0])
})

test('only the user takes back what has given way, and no change that every flow follows', async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const { flow, stored, isStored, saving } = await openTwice({
    '/api/robot/global/all': [{ ...global, varName: 'a' }],
  })
  stored.set('main', JSON.stringify([createNode('Common.print', [{ type: 'g_var', value: 'a' }])]))
  letTimePass()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await isStored()).toBe(false)
  await useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  expect([await isStored(), saving.hasReplacedChanges()]).toEqual([true, true])
  flow.setFormItemValue('text', 'more', flow.nodes[0]!.id)
  expect(saving.hasReplacedChanges()).toBe(false)
})

test('the same code from both computers is saved', async () => {
  const { stored, isStored, answers, usual, saving } = await openTwice()
  stored.set('py', 'both')
  letTimePass()
  answers[LIST] = new Error('gone')
  useModuleStore().setCodeText('py', 'both')
  expect([await isStored(), saving.hasUnsaved]).toEqual([false, true])
  answers[LIST] = usual[LIST]
  await isStored()
  expect([await isStored(), saving.hasUnsaved]).toEqual([true, false])
})

test('what was read after a refusal is shown before anything is written over it', async () => {
  const { storeElsewhere, answers, usual, isStored, saving, stored, flow, show } = await openTwice()
  const theirs = storeElsewhere('sub')
  letTimePass()
  const refusal = new Refusal('Locked', '404')
  answers[LOAD] = refusal
  await show('sub')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await isStored()).toBe(false)
  // The server now returns the flow `sub` again, but `readNewestVersions` still fails because of the flow
  // `main`.
  answers[LOAD] = refusing(usual[LOAD], ({ processId }) => processId === 'main', refusal)
  await expect(saving.readNewestVersions()).rejects.toThrow()
  expect([await isStored(), stored.get('sub')]).toEqual([false, theirs])
})

test('a sub-process that can no longer be read after a pause can still be deleted', async () => {
  const { answers, usual, process, show } = await openTwice({ '/api/robot/process/delete': true })
  await show('sub')
  letTimePass()
  answers[LOAD] = refusing(usual[LOAD], ({ processId }) => processId === 'sub', new Refusal('Damaged', '404'))
  await removeProcessOrModule(process.findItem('sub')!)
  expect(process.findItem('sub')).toBeUndefined()
})

test('the code of a module gives way alike', async () => {
  const { storeElsewhere, stored, isStored } = await openTwice()
  storeElsewhere('py')
  letTimePass()
  useModuleStore().setCodeText('py', 'typed')
  expect(await isStored()).toBe(false)
  expect([stored.get('py'), useModuleStore().textOf('py')]).toEqual(['theirs', 'theirs'])
})

test('what a save has stored that went unanswered is nobody else’s, in whatever order the service keeps it', async () => {
  const { flow, answers, usual, stored, storedNodes, isStored, toasts } = await openTwice()
  answers[SAVE] = ({ processId = '', processJson = '' }: RequestFields) => {
    const nodes: SavedNode[] = JSON.parse(processJson)
    const reordered = nodes.map((node) => Object.fromEntries(Object.entries(node).toReversed()))
    stored.set(processId, JSON.stringify(reordered))
    return new Error('timeout')
  }
  flow.setFormItemValue('text', 'late', flow.activeId!)
  expect(await isStored()).toBe(false)
  answers[SAVE] = usual[SAVE]
  letTimePass()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  toasts.length = 0
  expect([await isStored(), textsOf(storedNodes()), toasts]).toEqual([true, ['typed'], []])
})

test.each<[string, (node: SavedNode) => object]>([
  ['adds what is null', (node) => ({ disabled: null, ...node })],
  ['leaves out what is null', (node) => omitBy(node, isNull)],
])('a service that %s has changed nothing', async (_, kept) => {
  const { flow, answers, stored, storedNodes, isStored, isAsShown, toasts } = await openTwice()
  answers[SAVE] = ({ processId = '', processJson = '' }: RequestFields) =>
    void stored.set(processId, JSON.stringify(JSON.parse(processJson).map(kept)))
  answers[SAVE_CODE] = ({ moduleId = '', moduleContent = '' }: RequestFields) =>
    Boolean(stored.set(moduleId, moduleContent.replaceAll('\r\n', '\n')))
  for (const text of ['one', 'more']) {
    flow.setFormItemValue('text', [{ type: 'other', value: text, data: null }], flow.activeId!)
    useModuleStore().setCodeText('py', `${text}\r\n`)
    expect(await isStored()).toBe(true)
    letTimePass()
  }
  expect([await isAsShown(), toasts, stored.get('py')]).toEqual([true, [], 'more\n'])
  expect(textsOf(storedNodes())).toMatchObject([[{ value: 'more' }]])
})

test('what was renamed or deleted here while the list was read stays so', async () => {
  const { answers, isAsShown, process } = await openTwice()
  const list = answers[LIST]
  letTimePass()
  answers[LIST] = () => {
    process.updateItem('py', { name: 'new' })
    process.removeItem('sub')
    return list
  }
  expect(await isAsShown()).toBe(true)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'new'])
})

test('a run waits until the user has seen what it would run', async () => {
  const { storeElsewhere, isAsShown, isStored, count, process, answers, stored } = await openTwice()
  storeElsewhere('sub')
  stored.set('new', '[]')
  letTimePass()
  answers[LIST] = ['main', 'sub', 'new'].map((id) => ({
    resourceId: id,
    name: id === 'main' ? '主流程' : `${id} 2`,
    resourceCategory: 'process',
  }))
  expect(await isAsShown()).toBe(false)
  expect(textsOf(useProjectDocStore().getProcessNodes('sub'))).toEqual(['theirs'])
  await expect.poll(() => process.findItem('new')?.isLoading).toBe(false)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'sub 2', 'new 2'])
  const before = count(LOAD, SAVE)
  expect([await isAsShown(), await isStored()]).toEqual([true, true])
  expect(count(LOAD, SAVE)).toBe(before)
})

test.each([false, true])(
  'a process that was deleted elsewhere can be left, after a pause: %s',
  async (isLater) => {
    const gone = new Refusal('Not found')
    const { show, isStored, isAsShown, process, answers, usual } = await openTwice()
    await show('sub')
    const ifThere = (path: string) => (fields: RequestFields) =>
      fields.processId === 'sub' ? gone : Reflect.apply(Object(usual[path]), undefined, [fields])
    for (const path of [LOAD, SAVE]) answers[path] = ifThere(path)
    answers[LIST] = [{ resourceId: 'main', name: '主流程', resourceCategory: 'process' }]
    if (isLater) letTimePass()
    expect([await isStored(), await isAsShown()]).toEqual([true, !isLater])
    expect(process.activeProcessId).toBe(isLater ? 'main' : 'sub')
    expect(await isAsShown()).toBe(true)
  },
)

test.each([true, false])(
  'what was unsaved in a process that was deleted elsewhere is not left without a question, after a pause: %s',
  async (isLater) => {
    const { flow, show, isStored, isAsShown, answers, usual, saving, process, toasts, count } =
      await openTwice()
    await show('sub')
    if (isLater) letTimePass()
    answers[LIST] = Object(usual[LIST]).filter((entry: RequestFields) => entry.resourceId !== 'sub')
    answers[SAVE] = new Refusal('Not found')
    answers[LOAD] = refusing(usual[LOAD], ({ processId }) => processId === 'sub', new Refusal('Not found'))
    flow.setFormItemValue('text', 'typed', flow.activeId!)
    if (!isLater) expect(await isStored()).toBe(false)
    expect([await isStored(), saving.hasUnsaved, saving.hasReplacedChanges()]).toEqual([true, false, true])
    expect(toasts.join()).toContain('"sub" was deleted elsewhere')
    expect([process.activeProcessId, textsOf(flow.nodes)]).toEqual(['sub', ['typed']])

    const before = count(SAVE)
    flow.setFormItemValue('text', 'more', flow.activeId!)
    expect([await isAsShown(), saving.hasUnsaved, saving.hasReplacedChanges()]).toEqual([true, false, true])
    expect(count(SAVE)).toBe(before)
  },
)

test('a process that was deleted elsewhere can be left after a save that went unanswered', async () => {
  const { flow, show, isStored, answers, usual } = await openTwice()
  await show('sub')
  flow.setFormItemValue('text', 'one', flow.activeId!)
  answers[SAVE] = new Error('timeout')
  expect(await isStored()).toBe(false)
  answers[SAVE] = usual[SAVE]
  flow.setFormItemValue('text', 'two', flow.activeId!)
  expect(await isStored()).toBe(true)
  answers[SAVE] = new Refusal('Not found')
  expect(await isStored()).toBe(true)
})

test('a look that overlaps a save takes nothing for changed elsewhere', async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const [arrival, reading] = [createDeferred(), createDeferred()]
  const { flow, answers, usual, isStored, isAsShown, stored, toasts, count } = await openTwice({
    '/api/robot/global/all': [{ ...global, varName: 'a' }],
  })
  answers[SAVE] = async (fields: RequestFields) => {
    await arrival.promise
    return Reflect.apply(Object(usual[SAVE]), undefined, [fields])
  }
  answers[LOAD] = async ({ processId = '' }: RequestFields) => {
    const text = stored.get(processId)
    await reading.promise
    return text
  }
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  const save = isStored()
  await expect.poll(() => count(SAVE)).toBe(1)
  letTimePass()
  const before = count(LOAD)
  const rename = useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  await expect.poll(() => count(LOAD)).toBeGreaterThan(before)
  arrival.resolve()
  await save
  reading.resolve()
  await rename
  expect([await isAsShown(), toasts, textsOf(flow.nodes)]).toEqual([true, [], ['typed']])
})

test('what is repeated while nobody is there is saved where nothing is newer, and else waits for whoever comes back', async () => {
  const { flow, show, storeElsewhere, answers, usual, stored, storedNodes, saving, toasts, count } =
    await openTwice()
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  for (const path of [SAVE, LOAD, LIST]) answers[path] = new Error('gone')
  for (const id of ['sub', 'main']) {
    const shown = show(id)
    await vi.advanceTimersByTimeAsync(100)
    await shown
    flow.setFormItemValue('text', 'typed', flow.activeId!)
  }
  const theirs = storeElsewhere('main')
  await vi.advanceTimersByTimeAsync(600_000)
  Object.assign(answers, usual)
  toasts.length = 0
  await vi.advanceTimersByTimeAsync(600_000)
  expect([textsOf(storedNodes('sub')), stored.get('main'), toasts]).toEqual([['typed'], theirs, []])
  expect([textsOf(flow.nodes), saving.hasUnsaved, count(LIST)]).toEqual([['typed'], true, 1])

  dispatchEvent(new KeyboardEvent('keydown'))
  await vi.advanceTimersByTimeAsync(1000)
  expect([textsOf(flow.nodes), saving.hasReplacedChanges()]).toEqual([['theirs'], true])
  expect(toasts.join()).toContain('"Main process" was changed elsewhere')
  useProjectDocStore().undo()
  await vi.advanceTimersByTimeAsync(30_000)
  expect([textsOf(storedNodes()), saving.hasUnsaved]).toEqual([['typed'], false])
})

test('whoever comes back and goes on typing while a save is repeated loses nothing to it', async () => {
  const { flow, answers, usual, stored, saving, toasts, isStored } = await openTwice()
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  for (const path of [SAVE, LOAD, LIST]) answers[path] = new Error('gone')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  await vi.advanceTimersByTimeAsync(600_000)
  toasts.length = 0

  const reads: (() => void)[] = []
  const slowly = ({ processId = '' }: RequestFields) =>
    new Promise((answer) => reads.push(() => answer(stored.get(processId))))
  Object.assign(answers, usual, { [LOAD]: slowly })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(reads).toHaveLength(1)
  dispatchEvent(new KeyboardEvent('keydown'))
  await vi.advanceTimersByTimeAsync(100)
  expect(reads).toHaveLength(3)
  flow.setFormItemValue('text', 'more', flow.activeId!)
  reads[0]!()
  await vi.advanceTimersByTimeAsync(100)
  expect(stored.get('main')).toContain('more')
  flow.setFormItemValue('text', 'and more', flow.activeId!)
  reads.forEach((answer) => answer())
  await vi.advanceTimersByTimeAsync(100)
  expect([textsOf(flow.nodes), toasts, saving.hasReplacedChanges()]).toEqual([['and more'], [], false])
  expect([await isStored(), stored.get('main')]).toEqual([true, expect.stringContaining('and more')])
})

test('a new name of a variable reaches what was written elsewhere, too', async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const use = (varName: string) => createNode('Common.print', [{ type: 'g_var', value: varName }])
  const { stored, storedNodes, isStored } = await openTwice({
    '/api/robot/global/all': [{ ...global, varName: 'a' }],
  })
  const [one, two] = [use('a'), use('a')]
  stored.set('sub', JSON.stringify([one, two]))
  letTimePass()
  await useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  expect(await isStored()).toBe(true)
  expect(textsOf(storedNodes('sub'))).toEqual(textsOf([use('b'), use('b')]))
})

test('what is deleted or renamed here while the list is on its way stays so', async () => {
  const { isAsShown, count, process, answers, usual } = await openTwice()
  const answer = createDeferred<unknown>()
  answers[LIST] = answer.promise
  letTimePass()
  const before = count(LIST)
  const saved = isAsShown()
  await expect.poll(() => count(LIST)).toBe(before + 1)
  process.updateItem('py', { name: 'code' })
  process.removeItem('sub')
  useProjectDocStore().dropProcess('sub')
  answer.resolve(usual[LIST])
  expect(await saved).toBe(true)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'code'])
})
