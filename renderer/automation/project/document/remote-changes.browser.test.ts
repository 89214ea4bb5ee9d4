/*
 * These browser tests check how the editor handles a robot that is also edited on another
 * computer. `openOnTwoComputers` opens a fake robot, whose `stored` map plays the server, and
 * `storeElsewhere` changes this map without telling the editor. Most tests then call
 * `simulateAbsence`, because the editor looks for newer versions after a long idle time, and
 * trigger the check with a save, a run or a key press. They compare what is displayed, what is
 * stored, which requests were sent and which messages appeared. Tests replace entries of `answers`
 * to make requests fail or wait, and put back the ones from `usual` to end the failure.
 */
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

// Vitest moves this call above the imports, so the modules imported above already get the mock.
vi.mock('@/api/engine/auto-start')

/**
 * These paths are the keys of `answers` and `usual` and are also what `count` looks for in
 * `asked`. An answer can be a plain value, a promise, an `Error`, a `Refusal` or a function that
 * receives the request fields. The usual answer for `LIST` is an array, whereas those for `LOAD`
 * and `SAVE` are functions.
 */
const LIST = '/api/robot/module/processModuleList'
const LOAD = '/api/robot/process/process-json'
const OPEN = '/api/robot/module/open'
const SAVE = '/api/robot/process/save'
const SAVE_CODE = '/api/robot/module/save'

/**
 * Reduces each action to the value of its first input, so that a comparison ignores ids and other
 * fields. An action without inputs yields undefined.
 */
const textsOf = (nodes: readonly SavedNode[]) => nodes.map(({ inputList }) => inputList?.[0]?.value)

function simulateAbsence(): void {
  // Only `Date` is faked. Timers keep running in real time, so `expect.poll` and delayed work
  // still make progress. The clock jumps by 600,000 ms, which is 10 minutes. As `now` is read from
  // the current clock, even a faked one, a second call adds another 10 minutes.
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(now + 600_000)
}

/**
 * Opens a robot. The returned function `storeElsewhere` changes the stored version of a flow or Python
 * module, as if somebody had edited the robot on another computer.
 */
async function openOnTwoComputers(special?: Record<string, unknown>) {
  // Each entry contains the text `ours`, because `storeElsewhere` searches for it.
  const robot = await openFakeRobot(
    { main: [createNode('Common.print', 'ours')], sub: [createNode('Common.print', 'ours')], py: 'ours' },
    special,
  )
  const { stored, show } = robot
  // Show `main` last, because many tests edit the active flow right away through `flow`.
  await show('py')
  await show('main')
  const saving = useSavingStore()
  return {
    ...robot,
    saving,
    storeElsewhere(id: string, text = 'theirs') {
      // Replaces the first `ours` in the stored text. If a save has already overwritten this text,
      // nothing is replaced, so call this before the stored version changes. For a flow, the
      // stored text is JSON, and everything except the typed value stays the same.
      stored.set(id, stored.get(id)!.replace('ours', text))
      return stored.get(id)
    },
    // Turns a rejected save into false, so that a test can compare several results in one array.
    // The result is also false if the save found a newer version that replaced unsaved changes.
    trySave: () =>
      saving.saveProject().then(
        () => true,
        () => false,
      ),
    // False means that the run must not start. This is the case if the stored versions couldn't be
    // read, but also if remote changes have just been displayed. In the second case, the next call
    // returns true.
    trySaveBeforeRun: () =>
      saving.saveBeforeRun().then(
        () => true,
        () => false,
      ),
    // Counts requests since the robot was opened, including those sent while opening it. Tests
    // therefore compare with an earlier count.
    count: (...paths: string[]) => robot.asked.filter((path) => paths.includes(path)).length,
  }
}

test.each([false, true])(
  "if the user hasn't changed a flow, saving sends nothing to the server (after 10 idle minutes: %s)",
  async (wasAway) => {
    const { storeElsewhere, stored, trySave, count, process, toasts } = await openOnTwoComputers()
    // The ids are in the order in which the entries of `stored` are expected below. Setting an
    // existing key of a map keeps its position.
    const theirs = ['main', 'sub', 'py'].map((id) => storeElsewhere(id))
    if (wasAway) simulateAbsence()
    const before = count(LOAD, OPEN, LIST)
    for (const id of ['main', 'sub', 'py']) {
      process.openProcess(id)
      expect(await trySave()).toBe(true)
    }
    expect([...stored.values()]).toEqual(theirs)
    // Even after 10 minutes, a save without unsaved changes doesn't look for newer versions. There
    // is nothing that could overwrite them.
    expect([count(LOAD, OPEN, LIST) - before, toasts]).toEqual([0, []])
  },
)

test('if a flow was changed on another computer, the returning user sees the new version', async () => {
  const { storeElsewhere, flow, show, answers, usual, count } = await openOnTwoComputers()
  for (const id of ['main', 'py']) storeElsewhere(id)
  simulateAbsence()
  // Simulate a computer that has just woken up and has no network yet.
  answers[LIST] = new Error('gone')
  const pressKey = () => dispatchEvent(new KeyboardEvent('keydown'))
  // Each poll presses a key and then reads the count. Opening the robot has already requested the
  // list once, so a count above 2 means that the check was repeated after a failure.
  await expect.poll(() => (pressKey(), count(LIST))).toBeGreaterThan(2)
  answers[LIST] = usual[LIST]
  await expect.poll(() => (pressKey(), textsOf(flow.nodes)), { timeout: 5000 }).toEqual(['theirs'])
  await show('py')
  expect(useModuleStore().pyCodeText).toBe('theirs')

  storeElsewhere('sub')
  // The check has just succeeded and the clock hasn't jumped again, so the next key press must not
  // start another one, although `sub` has changed in the meantime.
  const before = count(LIST, LOAD, OPEN)
  pressKey()
  expect(count(LIST, LOAD, OPEN)).toBe(before)
})

test("if the stored flows can't be read, a robot with unsaved changes can't be saved or run", async () => {
  const { flow, answers, usual, trySave, trySaveBeforeRun, stored } = await openOnTwoComputers()
  simulateAbsence()
  const before = stored.get('main')
  answers[LOAD] = new Error('gone')
  // Without unsaved changes, a run may start even if the flows can't be read. After the edit
  // below, the same failure blocks both the run and the save.
  expect(await trySaveBeforeRun()).toBe(true)
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  // The elements of the array are evaluated from left to right. The second save starts after the
  // first has finished, and the stored version is read after both.
  expect([await trySaveBeforeRun(), await trySave(), stored.get('main')]).toEqual([false, false, before])
  answers[LOAD] = usual[LOAD]
  expect(await trySaveBeforeRun()).toBe(true)
})

/**
 * Returns a handler for fake requests. It rejects the requests for which `isRejected` returns true, or only
 * the first `times` of them. All other requests get the usual response.
 */
const rejectRequests = (
  usual: unknown,
  isRejected: (fields: RequestFields) => boolean,
  refusal: Refusal,
  times = Infinity,
) => {
  // Only requests that match `isRejected` use up the counter. With `times` = 2, the counter is 2
  // and then 1 for the rejected requests. The third match finds 0 and gets the usual answer.
  // `Infinity` stays the same when it is decremented, so by default every match is rejected.
  let left = times
  return (fields: RequestFields) => {
    if (isRejected(fields) && left-- > 0) return refusal
    return typeof usual === 'function' ? Reflect.apply(usual, undefined, [fields]) : usual
  }
}

test.each([LIST, LOAD])(
  'if the server rejects the first two requests to %s, newer versions of the flow are still found',
  async (path) => {
    const { flow, storeElsewhere, answers, usual, trySave, storedNodes } = await openOnTwoComputers()
    storeElsewhere('main')
    simulateAbsence()
    answers[path] = rejectRequests(usual[path], () => true, new Refusal('Busy', '500'), 2)
    flow.setFormItemValue('text', 'typed', flow.activeId!)
    // A single save has to get past both rejections, because the newer version is already
    // displayed afterwards. The result is false because this version has replaced the text
    // `typed`.
    expect(await trySave()).toBe(false)
    expect([textsOf(storedNodes()), textsOf(flow.nodes)]).toEqual([['theirs'], ['theirs']])
  },
)

test('newer versions from another computer are displayed only after all flows were read', async () => {
  const { flow, storeElsewhere, answers, usual, trySaveBeforeRun } = await openOnTwoComputers()
  storeElsewhere('main')
  simulateAbsence()
  // Only `sub` fails, so the newer version of `main` can be read but must not be shown yet.
  // `Object` returns the function unchanged and merely satisfies the type checker.
  answers[LOAD] = (fields: RequestFields) =>
    fields.processId === 'sub'
      ? new Error('timeout')
      : Reflect.apply(Object(usual[LOAD]), undefined, [fields])
  expect([await trySaveBeforeRun(), textsOf(flow.nodes)]).toEqual([false, ['ours']])
  answers[LOAD] = usual[LOAD]
  // Now both flows can be read. The run is still stopped once, because `main` has changed on the
  // screen from `ours` to `theirs`. The call after that succeeds.
  expect([await trySaveBeforeRun(), textsOf(flow.nodes)]).toEqual([false, ['theirs']])
  expect(await trySaveBeforeRun()).toBe(true)
})

test("a flow with unsaved changes isn't saved as long as its stored version can't be read", async () => {
  const { flow, storeElsewhere, answers, usual, trySave, show, stored } = await openOnTwoComputers()
  const theirs = ['main', 'sub'].map((id) => storeElsewhere(id))
  simulateAbsence()
  // The server answers here, but refuses to return `sub`. Unlike the timeout in the previous test,
  // this doesn't hold back the other flows, so `main` changes to `theirs` below while `sub` keeps
  // the typed text.
  answers[LOAD] = rejectRequests(
    usual[LOAD],
    ({ processId }) => processId === 'sub',
    new Refusal('Locked', '404'),
  )
  await show('sub')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect([await trySave(), await trySave(), textsOf(flow.nodes)]).toEqual([false, false, ['typed']])
  expect(textsOf(useProjectDocStore().getProcessNodes('main'))).toEqual(['theirs'])
  answers[LOAD] = usual[LOAD]
  // As soon as `sub` can be read, its newer version replaces the typed text. None of the saves may
  // have changed the stored versions.
  expect([await trySave(), textsOf(flow.nodes)]).toEqual([false, ['theirs']])
  expect([stored.get('main'), stored.get('sub')]).toEqual(theirs)
})

test('if unsaved changes are replaced by a newer version, undo restores the changes', async () => {
  const { flow, storeElsewhere, storedNodes, trySave, count, toasts, saving } = await openOnTwoComputers()
  storeElsewhere('main')
  simulateAbsence()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await trySave()).toBe(false)
  expect([textsOf(storedNodes()), textsOf(flow.nodes)]).toEqual([['theirs'], ['theirs']])
  expect(toasts.join()).toContain('"Main process" was changed elsewhere')
  // There is nothing left to save, so the save succeeds, but this alone doesn't reset
  // `hasReplacedChanges`. Undo does, as the next step shows.
  expect([await trySave(), saving.hasReplacedChanges()]).toEqual([true, true])

  useProjectDocStore().undo()
  expect(saving.hasReplacedChanges()).toBe(false)
  expect(textsOf(flow.nodes)).toEqual(['typed'])
  // After undo, the user has seen the other version and decided against it. The following saves
  // overwrite it without reading the flow again.
  const before = count(LOAD)
  for (const text of ['one', 'more']) {
    flow.setFormItemValue('text', text, flow.activeId!)
    expect(await trySave()).toBe(true)
  }
  expect([textsOf(storedNodes()), count(LOAD) - before]).toEqual([['more'], 0])
})

test("if another computer's version replaces unsaved edits, hasReplacedChanges is true until the next edit", async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const { flow, stored, trySave, saving } = await openOnTwoComputers({
    '/api/robot/global/all': [{ ...global, varName: 'a' }],
  })
  // The stored action uses the variable `a`, so the renaming below also affects the flow that has
  // just replaced the typed text.
  stored.set('main', JSON.stringify([createNode('Common.print', [{ type: 'g_var', value: 'a' }])]))
  simulateAbsence()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await trySave()).toBe(false)
  // Renaming a variable updates actions without being an edit by the user, so `hasReplacedChanges`
  // has to stay true until `setFormItemValue` is called.
  await useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  expect([await trySave(), saving.hasReplacedChanges()]).toEqual([true, true])
  flow.setFormItemValue('text', 'more', flow.nodes[0]!.id)
  expect(saving.hasReplacedChanges()).toBe(false)
})

test('if the same code was typed on two computers, the Python module has no unsaved changes', async () => {
  const { stored, trySave, answers, usual, saving } = await openOnTwoComputers()
  stored.set('py', 'both')
  simulateAbsence()
  answers[LIST] = new Error('gone')
  useModuleStore().setCodeText('py', 'both')
  // The stored code is already the same, but the client can't know this while the list request
  // fails. Until then, the module counts as unsaved.
  expect([await trySave(), saving.hasUnsaved]).toEqual([false, true])
  answers[LIST] = usual[LIST]
  // The result of this save doesn't matter here. What counts is that the next one succeeds and
  // leaves nothing unsaved.
  await trySave()
  expect([await trySave(), saving.hasUnsaved]).toEqual([true, false])
})

test("a newer version of a flow isn't overwritten, even if another flow can't be read", async () => {
  const { storeElsewhere, answers, usual, trySave, saving, stored, flow, show } = await openOnTwoComputers()
  const theirs = storeElsewhere('sub')
  simulateAbsence()
  const refusal = new Refusal('Locked', '404')
  // First, no flow can be read, so the client doesn't learn that `sub` has a newer version when
  // the user types.
  answers[LOAD] = refusal
  await show('sub')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  expect(await trySave()).toBe(false)
  // The server now returns the flow `sub` again, but `readNewestVersions` still fails because of the flow
  // `main`.
  answers[LOAD] = rejectRequests(usual[LOAD], ({ processId }) => processId === 'main', refusal)
  await expect(saving.readNewestVersions()).rejects.toThrow()
  // Although `readNewestVersions` failed as a whole, the save must still respect the newer version
  // of `sub`. Otherwise, `typed` would overwrite it.
  expect([await trySave(), stored.get('sub')]).toEqual([false, theirs])
})

test('if the server can no longer read a sub-flow, the user can still delete this sub-flow', async () => {
  // The delete request has to succeed, because `remove` keeps the flow in the list if the result
  // is false.
  const { answers, usual, process, show } = await openOnTwoComputers({ '/api/robot/process/delete': true })
  await show('sub')
  simulateAbsence()
  answers[LOAD] = rejectRequests(
    usual[LOAD],
    ({ processId }) => processId === 'sub',
    new Refusal('Damaged', '404'),
  )
  // `remove` passes the id of the deleted flow to `readNewestVersions`, so that the refused
  // request for `sub` doesn't prevent the deletion. The other flows can still be read.
  await removeProcessOrModule(process.findItem('sub')!)
  expect(process.findItem('sub')).toBeUndefined()
})

test('a newer version of a Python module from another computer replaces unsaved code', async () => {
  const { storeElsewhere, stored, trySave } = await openOnTwoComputers()
  storeElsewhere('py')
  simulateAbsence()
  useModuleStore().setCodeText('py', 'typed')
  expect(await trySave()).toBe(false)
  expect([stored.get('py'), useModuleStore().textOf('py')]).toEqual(['theirs', 'theirs'])
})

test("if the response to a save gets lost, the next save doesn't report changes by others", async () => {
  const { flow, answers, usual, stored, storedNodes, trySave, toasts } = await openOnTwoComputers()
  // The server stores the flow, but the client sees a timeout. The fields of each action are
  // stored in reverse order, so the stored text differs from the sent text although the content is
  // the same. The client must recognize its own version by content.
  answers[SAVE] = ({ processId = '', processJson = '' }: RequestFields) => {
    const nodes: SavedNode[] = JSON.parse(processJson)
    const reordered = nodes.map((node) => Object.fromEntries(Object.entries(node).toReversed()))
    stored.set(processId, JSON.stringify(reordered))
    return new Error('timeout')
  }
  flow.setFormItemValue('text', 'late', flow.activeId!)
  expect(await trySave()).toBe(false)
  answers[SAVE] = usual[SAVE]
  simulateAbsence()
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  // Empty the array in place, because the fake robot adds messages to this same array. This
  // discards the message about the failed save.
  toasts.length = 0
  expect([await trySave(), textsOf(storedNodes()), toasts]).toEqual([true, ['typed'], []])
})

test.each<[string, (node: SavedNode) => object]>([
  ['adds', (node) => ({ disabled: null, ...node })],
  ['removes', (node) => omitBy(node, isNull)],
])(
  'if the server %s null fields in a saved flow, the client reports no changes by others',
  async (_, changeNullFields) => {
    const { flow, answers, stored, storedNodes, trySave, trySaveBeforeRun, toasts } =
      await openOnTwoComputers()
    answers[SAVE] = ({ processId = '', processJson = '' }: RequestFields) =>
      void stored.set(processId, JSON.stringify(JSON.parse(processJson).map(changeNullFields)))
    // The server also changes line breaks, so `more\r\n` is stored as `more\n`. This must not look
    // like a change by others either.
    answers[SAVE_CODE] = ({ moduleId = '', moduleContent = '' }: RequestFields) =>
      Boolean(stored.set(moduleId, moduleContent.replaceAll('\r\n', '\n')))
    for (const text of ['one', 'more']) {
      flow.setFormItemValue('text', [{ type: 'other', value: text, data: null }], flow.activeId!)
      useModuleStore().setCodeText('py', `${text}\r\n`)
      expect(await trySave()).toBe(true)
      // The absence after each save makes the next save or run compare the stored versions with
      // what was sent. The first pass is checked by the second save, and the second pass by the
      // run below.
      simulateAbsence()
    }
    expect([await trySaveBeforeRun(), toasts, stored.get('py')]).toEqual([true, [], 'more\n'])
    expect(textsOf(storedNodes())).toMatchObject([[{ value: 'more' }]])
  },
)

test('if the user renames a Python module while the list of flows loads, the new name is kept', async () => {
  const { answers, trySaveBeforeRun, process } = await openOnTwoComputers()
  const list = answers[LIST]
  simulateAbsence()
  // The user's changes happen after the request was sent, but before its answer arrives. The
  // returned list is therefore outdated: it contains the old name of `py` and still includes
  // `sub`.
  answers[LIST] = () => {
    process.updateItem('py', { name: 'new' })
    process.removeItem('sub')
    return list
  }
  expect(await trySaveBeforeRun()).toBe(true)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'new'])
})

test('if a robot was changed on another computer, the changes are displayed before a run', async () => {
  const { storeElsewhere, trySaveBeforeRun, trySave, count, process, answers, stored } =
    await openOnTwoComputers()
  storeElsewhere('sub')
  stored.set('new', '[]')
  simulateAbsence()
  // The new list renames `sub`, adds `new` and omits `py`. `main` keeps its name, because
  // `isMainProcess` recognizes the main flow by name.
  answers[LIST] = ['main', 'sub', 'new'].map((id) => ({
    resourceId: id,
    name: id === 'main' ? '主流程' : `${id} 2`,
    resourceCategory: 'process',
  }))
  expect(await trySaveBeforeRun()).toBe(false)
  expect(textsOf(useProjectDocStore().getProcessNodes('sub'))).toEqual(['theirs'])
  // Wait until the added flow is loaded. Otherwise, its request could be counted after `before` is
  // read.
  await expect.poll(() => process.findItem('new')?.isLoading).toBe(false)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'sub 2', 'new 2'])
  const before = count(LOAD, SAVE)
  expect([await trySaveBeforeRun(), await trySave()]).toEqual([true, true])
  expect(count(LOAD, SAVE)).toBe(before)
})

test.each([false, true])(
  'if a sub-flow was deleted on another computer, the robot can be saved (after 10 idle minutes: %s)',
  async (wasAway) => {
    const gone = new Refusal('Not found')
    const { show, trySave, trySaveBeforeRun, process, answers, usual } = await openOnTwoComputers()
    await show('sub')
    const ifThere = (path: string) => (fields: RequestFields) =>
      fields.processId === 'sub' ? gone : Reflect.apply(Object(usual[path]), undefined, [fields])
    for (const path of [LOAD, SAVE]) answers[path] = ifThere(path)
    answers[LIST] = [{ resourceId: 'main', name: '主流程', resourceCategory: 'process' }]
    if (wasAway) simulateAbsence()
    // The save succeeds in both cases, because nothing is unsaved. Only after an absence does the
    // run read the list again, notice that `sub` is gone and stop once. The active tab then falls
    // back to `main`, the first entry of the list.
    expect([await trySave(), await trySaveBeforeRun()]).toEqual([true, !wasAway])
    expect(process.activeProcessId).toBe(wasAway ? 'main' : 'sub')
    expect(await trySaveBeforeRun()).toBe(true)
  },
)

test.each([true, false])(
  'a sub-flow with unsaved changes stays open if it was deleted elsewhere (after 10 idle minutes: %s)',
  async (wasAway) => {
    const { flow, show, trySave, trySaveBeforeRun, answers, usual, saving, process, toasts, count } =
      await openOnTwoComputers()
    await show('sub')
    if (wasAway) simulateAbsence()
    answers[LIST] = Object(usual[LIST]).filter((entry: RequestFields) => entry.resourceId !== 'sub')
    answers[SAVE] = new Refusal('Not found')
    answers[LOAD] = rejectRequests(
      usual[LOAD],
      ({ processId }) => processId === 'sub',
      new Refusal('Not found'),
    )
    flow.setFormItemValue('text', 'typed', flow.activeId!)
    // Without an absence, the client doesn't yet look for a deletion, so the first save fails with
    // the refusal. The next save finds out that the flow was deleted.
    if (!wasAway) expect(await trySave()).toBe(false)
    expect([await trySave(), saving.hasUnsaved, saving.hasReplacedChanges()]).toEqual([true, false, true])
    expect(toasts.join()).toContain('"sub" was deleted elsewhere')
    expect([process.activeProcessId, textsOf(flow.nodes)]).toEqual(['sub', ['typed']])

    // From now on, edits of the deleted flow aren't sent. Unlike a flow that was replaced by a
    // newer version, it keeps `hasReplacedChanges` true after another edit, because its content
    // exists only here.
    const before = count(SAVE)
    flow.setFormItemValue('text', 'more', flow.activeId!)
    expect([await trySaveBeforeRun(), saving.hasUnsaved, saving.hasReplacedChanges()]).toEqual([
      true,
      false,
      true,
    ])
    expect(count(SAVE)).toBe(before)
  },
)

test('if a flow is sent again only because of an earlier timeout, saveProject ignores an error response', async () => {
  const { flow, show, trySave, answers, usual } = await openOnTwoComputers()
  await show('sub')
  flow.setFormItemValue('text', 'one', flow.activeId!)
  answers[SAVE] = new Error('timeout')
  expect(await trySave()).toBe(false)
  answers[SAVE] = usual[SAVE]
  flow.setFormItemValue('text', 'two', flow.activeId!)
  expect(await trySave()).toBe(true)
  // The text `two` is already stored and nothing was typed since, so a refusal of the repeated
  // request loses nothing.
  answers[SAVE] = new Refusal('Not found')
  expect(await trySave()).toBe(true)
})

test("if the client looks for remote changes during a save, its own changes aren't reported as remote", async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const [arrival, reading] = [createDeferred(), createDeferred()]
  const { flow, answers, usual, trySave, trySaveBeforeRun, stored, toasts, count } = await openOnTwoComputers(
    {
      '/api/robot/global/all': [{ ...global, varName: 'a' }],
    },
  )
  // Holds the save back before it changes `stored`, so that the client can read the flows while
  // its own save is still on the way.
  answers[SAVE] = async (fields: RequestFields) => {
    await arrival.promise
    return Reflect.apply(Object(usual[SAVE]), undefined, [fields])
  }
  answers[LOAD] = async ({ processId = '' }: RequestFields) => {
    // Read the text before waiting. The answer then contains the version from the time of the
    // request, which is still `ours`, even though it arrives after `typed` was stored.
    const text = stored.get(processId)
    await reading.promise
    return text
  }
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  const save = trySave()
  await expect.poll(() => count(SAVE)).toBe(1)
  simulateAbsence()
  const before = count(LOAD)
  const rename = useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  await expect.poll(() => count(LOAD)).toBeGreaterThan(before)
  // The save is stored first, and the outdated answer arrives afterwards. The client must not take
  // the difference between `ours` and `typed` for a change by somebody else.
  arrival.resolve()
  await save
  reading.resolve()
  await rename
  expect([await trySaveBeforeRun(), toasts, textsOf(flow.nodes)]).toEqual([true, [], ['typed']])
})

test('while the user is away, automatic saves never overwrite changes from another computer', async () => {
  const { flow, show, storeElsewhere, answers, usual, stored, storedNodes, saving, toasts, count } =
    await openOnTwoComputers()
  // Fake the timeouts as well, so that the automatic saves run while the test advances the clock.
  // `simulateAbsence` would only change the date.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  for (const path of [SAVE, LOAD, LIST]) answers[path] = new Error('gone')
  for (const id of ['sub', 'main']) {
    // Showing a flow waits for a timeout, so advance the clock before awaiting the result.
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
  // `sub` was saved in the background, but `main` stays unsaved and keeps its text on the screen.
  // The single list request comes from opening the robot, so the full check waits for the user's
  // return.
  expect([textsOf(flow.nodes), saving.hasUnsaved, count(LIST)]).toEqual([['typed'], true, 1])

  dispatchEvent(new KeyboardEvent('keydown'))
  await vi.advanceTimersByTimeAsync(1000)
  expect([textsOf(flow.nodes), saving.hasReplacedChanges()]).toEqual([['theirs'], true])
  expect(toasts.join()).toContain('"Main process" was changed elsewhere')
  useProjectDocStore().undo()
  await vi.advanceTimersByTimeAsync(30_000)
  expect([textsOf(storedNodes()), saving.hasUnsaved]).toEqual([['typed'], false])
})

test('if the user continues typing while a failed save is repeated, no typed text is lost', async () => {
  const { flow, answers, usual, stored, saving, toasts, trySave } = await openOnTwoComputers()
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  for (const path of [SAVE, LOAD, LIST]) answers[path] = new Error('gone')
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  await vi.advanceTimersByTimeAsync(600_000)
  toasts.length = 0

  const reads: (() => void)[] = []
  // Unlike the handler in the test about a check during a save, this one reads `stored` when the
  // test answers, not when the request arrives.
  const slowly = ({ processId = '' }: RequestFields) =>
    new Promise((answer) => reads.push(() => answer(stored.get(processId))))
  Object.assign(answers, usual, { [LOAD]: slowly })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(reads).toHaveLength(1)
  dispatchEvent(new KeyboardEvent('keydown'))
  await vi.advanceTimersByTimeAsync(100)
  // The first read belongs to the repeated save. The key press starts a full check, which adds two
  // more reads while the first is still waiting.
  expect(reads).toHaveLength(3)
  flow.setFormItemValue('text', 'more', flow.activeId!)
  // This lets the repeated save continue. It must send `more`, the text at this moment, and not
  // `typed`, the text at the time when the read began.
  reads[0]!()
  await vi.advanceTimersByTimeAsync(100)
  expect(stored.get('main')).toContain('more')
  flow.setFormItemValue('text', 'and more', flow.activeId!)
  // The first promise is already resolved, so answering it again has no effect. The other two
  // reads now return what the client itself has just saved. This must not replace `and more`,
  // which was typed later.
  reads.forEach((answer) => answer())
  await vi.advanceTimersByTimeAsync(100)
  expect([textsOf(flow.nodes), toasts, saving.hasReplacedChanges()]).toEqual([['and more'], [], false])
  expect([await trySave(), stored.get('main')]).toEqual([true, expect.stringContaining('and more')])
})

test('if a global variable is renamed, its name also changes in flows from another computer', async () => {
  const global = { robotId: 'robot', globalId: '1', varType: 'Any', varValue: '', varDescribe: '' }
  const use = (varName: string) => createNode('Common.print', [{ type: 'g_var', value: varName }])
  const { stored, storedNodes, trySave } = await openOnTwoComputers({
    '/api/robot/global/all': [{ ...global, varName: 'a' }],
  })
  const [one, two] = [use('a'), use('a')]
  stored.set('sub', JSON.stringify([one, two]))
  simulateAbsence()
  // The client has to read the newer version of `sub` before it renames the variable. Otherwise,
  // the two actions that were added elsewhere would still refer to `a`.
  await useVariableStore().saveGlobalVariableList({ ...global, varName: 'b' })
  expect(await trySave()).toBe(true)
  expect(textsOf(storedNodes('sub'))).toEqual(textsOf([use('b'), use('b')]))
})

test('if the user deletes a sub-flow while the list of flows loads, the sub-flow stays deleted', async () => {
  const { trySaveBeforeRun, count, process, answers, usual } = await openOnTwoComputers()
  const answer = createDeferred<unknown>()
  answers[LIST] = answer.promise
  simulateAbsence()
  const before = count(LIST)
  const saved = trySaveBeforeRun()
  // Wait until the list request is on its way, so that the deletion below happens between request
  // and answer.
  await expect.poll(() => count(LIST)).toBe(before + 1)
  process.updateItem('py', { name: 'code' })
  process.removeItem('sub')
  // Do both steps, as `remove` does: `removeItem` takes the flow off the list, and `dropProcess`
  // discards its actions and undo history.
  useProjectDocStore().dropProcess('sub')
  answer.resolve(usual[LIST])
  // The answer still contains `sub` and the old name of `py`, but both differences come from the
  // user, so the run isn't stopped.
  expect(await saved).toBe(true)
  expect(process.processList.map(({ name }) => name)).toEqual(['主流程', 'code'])
})
