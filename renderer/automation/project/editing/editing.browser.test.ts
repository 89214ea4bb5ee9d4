/*
 * Calls the editing functions of the flow editor directly on a fake robot and checks the resulting
 * rows, toasts and stored nodes. `openFlow` builds a flow from a short text such as `a If b
 * IfEnd`, and `getRowNames` turns the rows back into such a text. Tests refer to rows by index,
 * which is translated into an id when the edit starts. Some edits first load definitions of
 * actions, and several tests make that answer fail or arrive late. The last test makes random
 * edits and compares the rows with the stored flow after each change.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { blockMarkers } from '@/automation/flow/blocks'
import type { SavedNode } from '@/automation/flow/flow-node'
import { renderValueText } from '@/automation/flow/form-value'
import { useRunningStore } from '@/automation/run/running-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { useFlowStore } from '../document/flow-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { useSavingStore } from '../document/saving-store'
import { createNode, openFakeRobot } from '../fake-robot'
import { copyAtoms, cutAtoms, pasteAtoms } from './clipboard'
import { useEditorRunStore } from './editor-run-store'
import { setBreakpoints, toggleAtomsEnabled } from './flags'
import { groupAtoms, insertAtom } from './insertion'
import { moveAtom } from './moving'
import { deleteAtoms, ungroupAtoms } from './removal'
import { onFlowRowCheck, onFlowRowClick } from './selection'

const DEFINITIONS = '/api/robot/atom-new/list'

/**
 * Opens a robot for a test. `names` lists the actions of its main flow: a small letter stands for an ordinary
 * action with this name, and any other word for a kind of action, such as `If`.
 */
const openFlow = (names: string) =>
  openFakeRobot({
    main: names
      .split(' ')
      .map((name) => (/^[a-z]$/.test(name) ? { ...createNode(), alias: name } : createNode(name))),
    sub: [],
  })

const idAt = (index: number) => useFlowStore().nodes[index]?.id ?? ''
const idsAt = (...indexes: number[]) => indexes.map(idAt)

const nameOf = ({ key, alias }: SavedNode) => (key === 'Common.print' ? alias : key.replace('Code.', ''))

/** Returns the names of all actions in the flow. Selected actions are marked with an asterisk. */
function getRowNames(): string {
  const flow = useFlowStore()
  return flow.nodes.map((node) => nameOf(node) + (flow.isSelected(node.id) ? '*' : '')).join(' ')
}

const click = (index: number, keys = {}) =>
  onFlowRowClick({ ctrlKey: false, shiftKey: false, ...keys }, { id: idAt(index) })

// The columns are a description, the rows before and after, and the edit, which is a function
// because the ids exist only once the flow is open. Without an index, an insertion goes below the
// active row, at first the top row. Target positions count gaps in the flow before the edit: in
// `If a IfEnd b c`, gap 4 lies between `b` and `c`. Grouped actions stay in row order even if
// their ids come in reverse, while the single actions `c` and `b` are pasted in the order of the
// ids that were cut.
test.each<[string, string, string, () => unknown]>([
  [
    'inserts a loop below the active row',
    'If a IfEnd',
    'If ForList* ForEnd* a IfEnd',
    () => insertAtom('Code.ForList'),
  ],
  ['inserts a Try', 'a', 'Try* Catch* TryEnd* a', () => insertAtom('Code.Try', 0)],
  ['inserts a Catch', 'Try Catch TryEnd', 'Try Catch Catch* TryEnd', () => insertAtom('Code.Catch', 2)],
  ['groups b and c', 'a b c d', 'a Group* b* c* GroupEnd* d', () => groupAtoms(idsAt(2, 1))],
  ['removes a group', 'a Group b GroupEnd', 'a b*', () => ungroupAtoms(idsAt(3))],
  [
    'removes two groups',
    'Group a GroupEnd b Group c GroupEnd',
    'a* b c',
    () => ungroupAtoms(idsAt(0, 1, 2, 4, 5, 6)),
  ],
  ['deletes b', 'a b If IfEnd', 'a If* IfEnd*', () => deleteAtoms(idsAt(1))],
  ['moves a block down', 'If a IfEnd b c', 'b If* a* IfEnd* c', () => moveAtom(idAt(0), 4)],
  ['moves b into a block', 'If a IfEnd b', 'If b* a IfEnd', () => moveAtom(idAt(3), 1)],
  ['cuts and pastes c and b', 'a b c', 'a c* b*', () => (cutAtoms(idsAt(2, 1)), pasteAtoms())],
  [
    'cuts and pastes a block',
    'a If b IfEnd',
    'a If* b* IfEnd*',
    () => (cutAtoms(idsAt(2, 1, 3)), pasteAtoms()),
  ],
  ['clicks a Catch', 'a Try b Catch TryEnd', 'a Try* b* Catch* TryEnd*', () => click(3)],
  [
    'selects rows with the Shift key',
    'a b If c IfEnd d',
    'a b* If* c* IfEnd* d',
    () => (click(1), click(2, { shiftKey: true })),
  ],
  [
    'selects rows upwards with the Shift key',
    'a b If c IfEnd d',
    'a b* If* c* IfEnd* d',
    () => (click(2), click(1, { shiftKey: true })),
  ],
  [
    'clicks rows with the Ctrl key',
    'a If b IfEnd',
    'a* If* b IfEnd*',
    () => [1, 2].forEach((row) => click(row, { ctrlKey: true })),
  ],
])('if the user %s, the rows "%s" change to "%s" (* = selected)', async (_, flow, result, edit) => {
  const { toasts } = await openFlow(flow)
  await edit()
  expect(getRowNames()).toBe(result)
  expect(toasts).toEqual([])
})

// The last column is the number of expected toasts. The flow has one block, from `File.file_exist`
// in row 0 to `IfEnd` in row 2. Moving a block into itself is the one case without a message.
test.each<[string, () => unknown, number]>([
  ['delete half a block', () => deleteAtoms(idsAt(0, 2)), 1],
  ['cut the end of a block', () => cutAtoms(idsAt(2, 3)), 1],
  ['group half a block', () => groupAtoms(idsAt(1, 2, 3)), 1],
  ["group rows that aren't adjacent", () => groupAtoms(idsAt(1, 3)), 1],
  ['move a block into itself', () => moveAtom(idAt(0), 2), 0],
  ['insert an unknown action', () => insertAtom('Gone.atom', 1), 1],
  ['set a breakpoint at the end of a block', () => setBreakpoints(idsAt(2), true), 1],
  ['paste invalid data', () => (localStorage.setItem('clipBoardData', '{"atoms":[1]}'), pasteAtoms()), 1],
])('if the user tries to %s, the flow stays unchanged', async (_, edit, toastCount) => {
  const { toasts } = await openFlow('File.file_exist a IfEnd b')
  await edit()
  expect(useProjectDocStore().canUndo).toBe(false)
  expect(toasts).toHaveLength(toastCount)
})

test('in multi-select mode, a row is selected only if the user has ticked or clicked the row', async () => {
  const { flow } = await openFlow('a b c d e')
  const tick = (...indexes: number[]) => idsAt(...indexes).forEach((id) => onFlowRowCheck(true, { id }))
  flow.toggleMultiSelect()
  tick(1, 2)
  expect(getRowNames()).toBe('a b* c* d e')
  deleteAtoms(flow.selectedAtomIds)
  tick(2)
  // Outside of this mode, the row after a deleted one becomes selected. Here the deletion selects
  // nothing, so ticking a row marks just this one.
  expect(getRowNames()).toBe('a d e*')
  flow.toggleMultiSelect()
  click(1)
  flow.toggleMultiSelect()
  expect(getRowNames()).toBe('a d* e')
})

test('if a cut action is pasted twice, only the second copy gets a new name for its result', async () => {
  const setting = () => ({
    ...createNode(),
    outputList: [{ key: 'res', value: [{ type: 'var' as const, value: 'sum' }] }],
  })
  const { show } = await openFakeRobot({ main: [setting(), setting()], sub: [] })
  const results = () => useFlowStore().nodes.map(({ outputList }) => renderValueText(outputList?.[0]?.value))
  cutAtoms(idsAt(0))
  await pasteAtoms()
  // The first paste puts the action back, so it can keep `sum`. The second is an additional copy
  // and gets a name made from the key of its result, `res`.
  expect(results()).toEqual(['sum', 'sum'])
  await pasteAtoms()
  expect(results()).toEqual(['sum', 'sum', 'res_1'])
  await show('sub')
  await pasteAtoms()
  expect(results()).toEqual(['sum'])
})

test('if a new action takes over the variable name of a cut action, the pasted action uses another name', async () => {
  const result = (value: string) => ({ type: 'var' as const, value })
  const setting = { ...createNode(), outputList: [{ key: 'res', value: [result('res_1')] }] }
  const reading = createNode('Common.print', [result('res_1')])
  const { flow } = await openFakeRobot({ main: [createNode(), setting, reading] })
  cutAtoms(idsAt(1, 2))
  await insertAtom('Common.print')
  await pasteAtoms()
  const textsOf = ({ inputList, outputList }: SavedNode) =>
    [inputList, outputList].map((list) => renderValueText(list?.[0]?.value))
  // The new action has taken `res_1`, so the pasted action that sets the variable moves on to
  // `res_2`. The action that reads it must follow, or it would use the result of the new action.
  // It has no results itself, hence `undefined`.
  expect(flow.nodes.slice(1).map(textsOf)).toEqual([
    ['', 'res_1'],
    ['', 'res_2'],
    ['res_2', undefined],
  ])
})

test('if a flow is edited during a debug run, breakpoints use the line numbers of the running version', async () => {
  await openFlow('a b')
  const run = useEditorRunStore()
  const send = vi.spyOn(useRunningStore(), 'breakPointDebug').mockReturnValue()
  run.startDebug()
  const [first, second] = idsAt(0, 1)
  await insertAtom('Common.print', 0)
  run.changeBreakpoints(true, 'main', [idAt(0)])
  run.changeBreakpoints(true, 'main', [idAt(0), first!, second!])
  const lines = [1, 2].map((line) => ({ process_id: 'main', line }))
  expect(send.mock.calls).toEqual([[true, lines]])
})

test("if the definition of an action couldn't be loaded, a second attempt inserts the action", async () => {
  const { answers, usual } = await openFlow('a')
  answers[DEFINITIONS] = new Error('gone')
  await expect(insertAtom('Code.If')).rejects.toBeDefined()
  // The failed answer must not be remembered, otherwise the next attempt would fail as well.
  answers[DEFINITIONS] = usual[DEFINITIONS]
  await insertAtom('Code.If')
  expect(getRowNames()).toBe('a If* IfEnd*')
})

test('if a row is deleted while a new action loads, the action still gets the chosen position', async () => {
  const { answers } = await openFlow('a b c')
  const answer = createDeferred<unknown>()
  answers[DEFINITIONS] = answer.promise
  const inserted = insertAtom('Code.Else', 2)
  // Position 2 was the gap between `b` and `c`. Without `a`, the same gap is position 1, so an
  // index kept from the start would put the action after `c`.
  deleteAtoms(idsAt(0))
  answer.resolve([{ atomContent: '{"key":"Code.Else","version":1}' }])
  await inserted
  expect(getRowNames()).toBe('b Else* c')
})

// Positions refer to the flow at the time of the call, which is still `a b`. So in the second
// case, position 2 means the end of the flow, and the first `Else` goes behind the block that is
// inserted at the same position. An unknown action adds nothing, but must not hold up the one
// after it.
test.each<[string, string, () => Promise<unknown>[]]>([
  ['below the active row', 'a If Else* IfEnd b', () => [insertAtom('Code.If'), insertAtom('Code.Else')]],
  [
    'at two adjacent positions',
    'a If IfEnd Else b Else*',
    () => [insertAtom('Code.If', 1), insertAtom('Code.Else', 1), insertAtom('Code.Else', 2)],
  ],
  [
    'before and after an unknown action',
    'a If IfEnd Else* b',
    () => [insertAtom('Code.If', 1), insertAtom('Gone.atom', 1), insertAtom('Code.Else', 1)],
  ],
])(
  'if the first of several new actions loads last, the actions are still inserted in order: %s',
  async (_, outcome, insert) => {
    const { answers, usual } = await openFlow('a b')
    const answerOf = usual[DEFINITIONS]
    const [late, early] = [createDeferred(), createDeferred()]
    answers[DEFINITIONS] = async (wanted: { keys: string[] }) => {
      await (wanted.keys.includes('Code.If') ? late : early).promise
      return typeof answerOf === 'function' && answerOf(wanted)
    }
    const inserted = insert()
    early.resolve()
    // Gives the later actions time to appear too early if they didn't wait for the first one.
    await new Promise((resolve) => setTimeout(resolve, 50))
    late.resolve()
    await Promise.all(inserted)
    expect(getRowNames()).toBe(outcome)
  },
)

test.each([
  ['inserted', 'a Else b', () => insertAtom('Code.Else')],
  [
    'pasted',
    'a Else b',
    () => {
      localStorage.setItem('clipBoardData', JSON.stringify({ atoms: [createNode('Else')] }))
      return pasteAtoms()
    },
  ],
  ['grouped', 'Group a GroupEnd b', () => groupAtoms(idsAt(0))],
])(
  'if an action is being %s during a save, the save waits and stores the flow "%s"',
  async (_, outcome, edit) => {
    const { answers, show, storedNodes } = await openFlow('a b')
    const answer = createDeferred<unknown>()
    answers[DEFINITIONS] = answer.promise
    const edited = edit()
    // Switches to another flow while the definitions are still loading. The edit must nevertheless
    // end up in `main`, where it started, and `sub` must stay empty.
    await show('sub')
    const saving = useSavingStore().saveProject()
    const keys = ['Code.Else', 'Code.Group', 'Code.GroupEnd']
    // Contains the definitions for all three cases. The save waits for the edit, so this answer
    // has to come before the save is awaited.
    answer.resolve(keys.map((key) => ({ atomContent: JSON.stringify({ key, version: 1 }) })))
    await saving
    expect(storedNodes().map(nameOf).join(' ')).toBe(outcome)
    expect(getRowNames()).toBe('')
    await edited
  },
)

test('if an action is inserted into a collapsed block, the block is expanded', async () => {
  const { flow } = await openFlow('If a IfEnd')
  flow.toggleNodeFold(idAt(0))
  expect(flow.visibleIndexes).toEqual([0, 2])
  await insertAtom('Common.print')
  expect(flow.visibleIndexes).toEqual([0, 1, 2, 3])
})

test('if a flow grows beyond 2,000 actions, the user sees a warning only once', async () => {
  const { flow, toasts } = await openFakeRobot({ main: Array.from({ length: 1990 }, () => createNode()) })
  for (let step = 0; step < 60; step++) await insertAtom('Common.print')
  expect(toasts).toEqual([expect.stringContaining('2000')])
  for (let step = 0; step < 60; step++) useProjectDocStore().undo()
  // The insertions lead to 2,050 actions, but 60 undo calls lead back only to 1,999: the history
  // covers the latest 51 insertions, and further calls change nothing.
  expect(flow.nodes).toHaveLength(1999)
})

test('if the user deletes all 51 actions of a flow, a dialog asks for confirmation first', async () => {
  const { flow } = await openFakeRobot({ main: Array.from({ length: 51 }, () => createNode()) })
  deleteAtoms(flow.nodes.map(({ id }) => id))
  expect(flow.nodes).toHaveLength(51)
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.poll(() => flow.nodes).toEqual([])
})

/**
 * Calculates the nesting level of each action without `FlowTree`, to check the results of `FlowTree`. All
 * blocks must be complete.
 */
function levelsOf(nodes: SavedNode[]): number[] {
  // Level 1 is the top level. A start takes the current level before increasing it, an end
  // decreases it first, and a middle has the level of its start: `Try a Catch b TryEnd` gives 1,
  // 2, 1, 2, 1.
  let depth = 1
  const levels = nodes.map(({ key }) => {
    const role = blockMarkers.get(key)?.role
    if (role === 'start') return depth++
    if (role === 'end') return --depth
    return role === 'middle' ? depth - 1 : depth
  })
  expect(depth).toBe(1)
  return levels
}

test('after random edits, the saved flow matches the rows, and undo restores earlier versions', async () => {
  const { flow, stored, storedNodes } = await openFlow('a If b IfEnd c')
  const doc = useProjectDocStore()
  // The fixed seed makes the sequence of random numbers repeatable, so a failure can be
  // reproduced. The products stay below 2^53, so the remainder is exact.
  let seed = 20_240_607
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  const anyId = () => idAt(random(flow.nodes.length || 1))
  const anyBlock = () => flow.getBlockNodeIds(anyId())
  // Picks one random block, but returns an empty list if it has 12 actions or more. This keeps
  // deletions far below the 51 actions for which a dialog would wait for confirmation.
  const smallBlock = () => [anyBlock()].find(({ length }) => length < 12) ?? []
  const anyGap = () => random(flow.nodes.length + 1)
  const keys = ['Common.print', 'Code.If', 'Code.While', 'Code.Try']
  const edits = [
    () => insertAtom(keys[random(keys.length)]!, anyGap()),
    () => insertAtom('Common.print', anyGap()),
    () => deleteAtoms(random(3) ? smallBlock() : [anyId()]),
    () => moveAtom(anyId(), anyGap()),
    () => groupAtoms(anyBlock()),
    () => ungroupAtoms([anyId()]),
    () => (random(2) ? copyAtoms : cutAtoms)(smallBlock()),
    () => (flow.selectBlock(anyId() || undefined), pasteAtoms()),
    () => toggleAtomsEnabled(anyBlock(), {}),
    () => flow.setFormItemValue('text', `${random(100)}`, anyId()),
  ]

  async function savedText(): Promise<string | undefined> {
    await useSavingStore().saveProject()
    const nodes = storedNodes()
    const rows = flow.nodes.map((_, index) => flow.rowAt(index))
    expect(rows.map((row) => [row?.id, row?.disabled])).toEqual(
      nodes.map(({ id, disabled }) => [id, disabled]),
    )
    expect(rows.map((row) => row?.level)).toEqual(levelsOf(nodes))
    expect(rows.flatMap((row) => row?.nodeError)).toEqual([])
    expect(nodes.map(({ id }) => flow.indexOfNode(id))).toEqual([...nodes.keys()])
    expect(flow.activeAtom === null).toBe(nodes.length === 0)
    return stored.get('main')
  }

  let steps = 0
  for (let round = 0; round < 20; round++) {
    const texts = [await savedText()]
    for (let edit = 0; edit < 25; edit++) {
      const before = flow.nodes
      await edits[random(edits.length)]?.()
      // A change replaces the `nodes` array. The same reference means that the edit was refused or
      // only copied something, so there is no undo step to check.
      if (flow.nodes !== before) texts.push(await savedText())
    }
    steps += texts.length - 1
    // With versions A, B and C, the current one, C, is skipped: the first undo must give B and the
    // second A.
    for (const text of texts.toReversed().slice(1)) {
      doc.undo()
      expect(await savedText()).toBe(text)
    }
    // Redoes between none and all of the steps of this round, so the next round may start in the
    // middle of the history.
    for (const text of texts.slice(1, 1 + random(texts.length))) {
      doc.redo()
      expect(await savedText()).toBe(text)
    }
  }
  // More than half of the 500 attempts must have changed the flow, otherwise the test would prove
  // little.
  expect(steps).toBeGreaterThan(250)
})
