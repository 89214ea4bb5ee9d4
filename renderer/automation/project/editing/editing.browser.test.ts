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
function shown(): string {
  const flow = useFlowStore()
  return flow.nodes.map((node) => nameOf(node) + (flow.isSelected(node.id) ? '*' : '')).join(' ')
}

const click = (index: number, keys = {}) =>
  onFlowRowClick({ ctrlKey: false, shiftKey: false, ...keys }, { id: idAt(index) })

test.each<[string, string, () => unknown, string]>([
  [
    'insert after the active row',
    'If a IfEnd',
    () => insertAtom('Code.ForList'),
    'If ForList* ForEnd* a IfEnd',
  ],
  ['insert a try', 'a', () => insertAtom('Code.Try', 0), 'Try* Catch* TryEnd* a'],
  ['insert a catch', 'Try Catch TryEnd', () => insertAtom('Code.Catch', 2), 'Try Catch Catch* TryEnd'],
  ['group', 'a b c d', () => groupAtoms(idsAt(2, 1)), 'a Group* b* c* GroupEnd* d'],
  ['ungroup', 'a Group b GroupEnd', () => ungroupAtoms(idsAt(3)), 'a b*'],
  [
    'ungroup two',
    'Group a GroupEnd b Group c GroupEnd',
    () => ungroupAtoms(idsAt(0, 1, 2, 4, 5, 6)),
    'a* b c',
  ],
  ['delete', 'a b If IfEnd', () => deleteAtoms(idsAt(1)), 'a If* IfEnd*'],
  ['move a block down', 'If a IfEnd b c', () => moveAtom(idAt(0), 4), 'b If* a* IfEnd* c'],
  ['move up into a block', 'If a IfEnd b', () => moveAtom(idAt(3), 1), 'If b* a IfEnd'],
  ['cut and paste as selected', 'a b c', () => (cutAtoms(idsAt(2, 1)), pasteAtoms()), 'a c* b*'],
  [
    'cut and paste a block',
    'a If b IfEnd',
    () => (cutAtoms(idsAt(2, 1, 3)), pasteAtoms()),
    'a If* b* IfEnd*',
  ],
  ['click a catch', 'a Try b Catch TryEnd', () => click(3), 'a Try* b* Catch* TryEnd*'],
  ['shift-click', 'a b If c IfEnd d', () => (click(1), click(2, { shiftKey: true })), 'a b* If* c* IfEnd* d'],
  [
    'shift-click above a block',
    'a b If c IfEnd d',
    () => (click(2), click(1, { shiftKey: true })),
    'a b* If* c* IfEnd* d',
  ],
  [
    'ctrl-click',
    'a If b IfEnd',
    () => [1, 2].forEach((row) => click(row, { ctrlKey: true })),
    'a* If* b IfEnd*',
  ],
])('%s', async (_, flow, edit, result) => {
  const { toasts } = await openFlow(flow)
  await edit()
  expect(shown()).toBe(result)
  expect(toasts).toEqual([])
})

test.each<[string, () => unknown, number]>([
  ['deleting half a block', () => deleteAtoms(idsAt(0, 2)), 1],
  ['cutting an end', () => cutAtoms(idsAt(2, 3)), 1],
  ['grouping half a block', () => groupAtoms(idsAt(1, 2, 3)), 1],
  ['grouping with a gap', () => groupAtoms(idsAt(1, 3)), 1],
  ['moving a block into itself', () => moveAtom(idAt(0), 2), 0],
  ['an atom without definition', () => insertAtom('Gone.atom', 1), 1],
  ['a breakpoint on an end', () => setBreakpoints(idsAt(2), true), 1],
  [
    'a foreign text on the clipboard',
    () => (localStorage.setItem('clipBoardData', '{"atoms":[1]}'), pasteAtoms()),
    1,
  ],
])('%s is refused', async (_, edit, toastCount) => {
  const { toasts } = await openFlow('File.file_exist a IfEnd b')
  await edit()
  expect(useProjectDocStore().canUndo).toBe(false)
  expect(toasts).toHaveLength(toastCount)
})

test('only rows that the user has ticked are ticked', async () => {
  const { flow } = await openFlow('a b c d e')
  const tick = (...indexes: number[]) => idsAt(...indexes).forEach((id) => onFlowRowCheck(true, { id }))
  flow.toggleMultiSelect()
  tick(1, 2)
  expect(shown()).toBe('a b* c* d e')
  deleteAtoms(flow.selectedAtomIds)
  tick(2)
  expect(shown()).toBe('a d e*')
  flow.toggleMultiSelect()
  click(1)
  flow.toggleMultiSelect()
  expect(shown()).toBe('a d* e')
})

test('a cut row keeps its result where it returns or the name is free, and a second paste gets another', async () => {
  const setting = () => ({
    ...createNode(),
    outputList: [{ key: 'res', value: [{ type: 'var' as const, value: 'sum' }] }],
  })
  const { show } = await openFakeRobot({ main: [setting(), setting()], sub: [] })
  const results = () => useFlowStore().nodes.map(({ outputList }) => renderValueText(outputList?.[0]?.value))
  cutAtoms(idsAt(0))
  await pasteAtoms()
  expect(results()).toEqual(['sum', 'sum'])
  await pasteAtoms()
  expect(results()).toEqual(['sum', 'sum', 'res_1'])
  await show('sub')
  await pasteAtoms()
  expect(results()).toEqual(['sum'])
})

test('a cut row gets another result when its name was given away meanwhile, and what it brings reads that', async () => {
  const result = (value: string) => ({ type: 'var' as const, value })
  const setting = { ...createNode(), outputList: [{ key: 'res', value: [result('res_1')] }] }
  const reading = createNode('Common.print', [result('res_1')])
  const { flow } = await openFakeRobot({ main: [createNode(), setting, reading] })
  cutAtoms(idsAt(1, 2))
  await insertAtom('Common.print')
  await pasteAtoms()
  const textsOf = ({ inputList, outputList }: SavedNode) =>
    [inputList, outputList].map((list) => renderValueText(list?.[0]?.value))
  expect(flow.nodes.slice(1).map(textsOf)).toEqual([
    ['', 'res_1'],
    ['', 'res_2'],
    ['res_2', undefined],
  ])
})

test('a breakpoint that is set in a debug run goes to the line that the run knows', async () => {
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

test('an atom whose request has failed is found the next time', async () => {
  const { answers, usual } = await openFlow('a')
  answers[DEFINITIONS] = new Error('gone')
  await expect(insertAtom('Code.If')).rejects.toBeDefined()
  answers[DEFINITIONS] = usual[DEFINITIONS]
  await insertAtom('Code.If')
  expect(shown()).toBe('a If* IfEnd*')
})

test('a slow insertion keeps its place', async () => {
  const { answers } = await openFlow('a b c')
  const answer = createDeferred<unknown>()
  answers[DEFINITIONS] = answer.promise
  const inserted = insertAtom('Code.Else', 2)
  deleteAtoms(idsAt(0))
  answer.resolve([{ atomContent: '{"key":"Code.Else","version":1}' }])
  await inserted
  expect(shown()).toBe('b Else* c')
})

test.each<[string, string, () => Promise<unknown>[]]>([
  ['below the active row', 'a If Else* IfEnd b', () => [insertAtom('Code.If'), insertAtom('Code.Else')]],
  [
    'into one gap, and another into the next',
    'a If IfEnd Else b Else*',
    () => [insertAtom('Code.If', 1), insertAtom('Code.Else', 1), insertAtom('Code.Else', 2)],
  ],
  [
    'before and after one that can not be had',
    'a If IfEnd Else* b',
    () => [insertAtom('Code.If', 1), insertAtom('Gone.atom', 1), insertAtom('Code.Else', 1)],
  ],
])('atoms that are asked for %s come in that order, whichever is there first', async (_, outcome, insert) => {
  const { answers, usual } = await openFlow('a b')
  const answerOf = usual[DEFINITIONS]
  const [late, early] = [createDeferred(), createDeferred()]
  answers[DEFINITIONS] = async (wanted: { keys: string[] }) => {
    await (wanted.keys.includes('Code.If') ? late : early).promise
    return typeof answerOf === 'function' && answerOf(wanted)
  }
  const inserted = insert()
  early.resolve()
  await new Promise((resolve) => setTimeout(resolve, 50))
  late.resolve()
  await Promise.all(inserted)
  expect(shown()).toBe(outcome)
})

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
])('a save waits for what is %s, and that stays in its process: %s', async (_, outcome, edit) => {
  const { answers, show, storedNodes } = await openFlow('a b')
  const answer = createDeferred<unknown>()
  answers[DEFINITIONS] = answer.promise
  const edited = edit()
  await show('sub')
  const saving = useSavingStore().saveProject()
  const keys = ['Code.Else', 'Code.Group', 'Code.GroupEnd']
  answer.resolve(keys.map((key) => ({ atomContent: JSON.stringify({ key, version: 1 }) })))
  await saving
  expect(storedNodes().map(nameOf).join(' ')).toBe(outcome)
  expect(shown()).toBe('')
  await edited
})

test('what is inserted into a folded block is seen', async () => {
  const { flow } = await openFlow('If a IfEnd')
  flow.toggleNodeFold(idAt(0))
  expect(flow.visibleIndexes).toEqual([0, 2])
  await insertAtom('Common.print')
  expect(flow.visibleIndexes).toEqual([0, 1, 2, 3])
})

test('the warning comes once, with the insertion that passes 2,000; and 51 steps can be undone', async () => {
  const { flow, toasts } = await openFakeRobot({ main: Array.from({ length: 1990 }, () => createNode()) })
  for (let step = 0; step < 60; step++) await insertAtom('Common.print')
  expect(toasts).toEqual([expect.stringContaining('2000')])
  for (let step = 0; step < 60; step++) useProjectDocStore().undo()
  expect(flow.nodes).toHaveLength(1999)
})

test('deleting all of a long flow asks first', async () => {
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

test('random edits keep rows, tree and saved text in step, and undoing them gives the text before', async () => {
  const { flow, stored, storedNodes } = await openFlow('a If b IfEnd c')
  const doc = useProjectDocStore()
  let seed = 20_240_607
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  const anyId = () => idAt(random(flow.nodes.length || 1))
  const anyBlock = () => flow.getBlockNodeIds(anyId())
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
      if (flow.nodes !== before) texts.push(await savedText())
    }
    steps += texts.length - 1
    for (const text of texts.toReversed().slice(1)) {
      doc.undo()
      expect(await savedText()).toBe(text)
    }
    for (const text of texts.slice(1, 1 + random(texts.length))) {
      doc.redo()
      expect(await savedText()).toBe(text)
    }
  }
  expect(steps).toBeGreaterThan(250)
})
