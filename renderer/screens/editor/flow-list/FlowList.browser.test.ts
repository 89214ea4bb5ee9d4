/*
 * Tests the flow list and the flow search together in a real browser, with mouse, keyboard and
 * drag and drop. `openList` opens a fake robot whose rows are described by short names, and
 * renders the list, the search and two helper buttons. The tests then act on rows found by their
 * text, and compare the names left in the flow, the active action or the rows on the screen. Edits
 * are checked in the store, while scrolling and expanding are checked in the page.
 */
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { rejectDraftAtom } from '@/automation/project/editing/ai-drafts'
import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { showAtom } from '@/automation/project/editing/show-atom'
import { useRunningStore } from '@/automation/run/running-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { mapValues } from 'es-toolkit'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import FlowSearch from '../search/FlowSearch.vue'
import { startDragOnMove } from './flow-drag'
import FlowList from './FlowList.vue'

const rows = page.getByRole('treeitem')
const row = (name: string) => rows.filter({ has: page.getByText(name, { exact: true }) })
/**
 * A point in the left column of a row, which is 82 pixels wide, so that the click selects the row
 * without hitting its title.
 */
const ON_NUMBER = { position: { x: 20, y: 12 } }

const atom = { atomKey: 'Common.print', title: 'Print' }

/**
 * Shows the flow of a robot with these rows. A name with a capital letter, such as "If", starts or ends a
 * block. Any other name is the title of an ordinary action.
 */
async function openList(names: string[], others: Record<string, string[]> = {}) {
  const rowsOf = (all: string[]) =>
    all.map((name) => (/^[A-Z]/.test(name) ? createNode(name) : { ...createNode(), alias: name }))
  const robot = await openFakeRobot(mapValues({ main: names, ...others }, rowsOf))
  await page.viewport(900, 700)
  // The 'form' button stands for any place outside the list that takes the focus. The 'palette'
  // button starts the same pointer-based drag as an action from the palette.
  render(() =>
    h('div', { style: 'position: relative; height: 600px' }, [
      h(FlowList),
      h(FlowSearch),
      h('button', 'form'),
      h('button', { onPointerdown: (press: PointerEvent) => startDragOnMove(press, atom) }, 'palette'),
    ]),
  )
  await expect.element(rows.first()).toBeVisible()
  // Reads the flow at the time of the call, including rows that are hidden in collapsed blocks.
  return { ...robot, names: () => robot.flow.nodes.map(({ alias }) => alias).join(' ') }
}

/**
 * Drops 4 pixels below the upper edge of the target row, so the nearest gap is the one above this
 * row.
 */
const dragAbove = (name: string, below: string) =>
  row(name).dropTo(row(below), { sourcePosition: { x: 200, y: 10 }, targetPosition: { x: 200, y: 4 } })

test("if the user clicks outside the list of actions, the Delete key doesn't delete the selected action", async () => {
  const { names } = await openList(['a', 'b', 'c'])
  await row('b').click(ON_NUMBER)
  await page.getByRole('button', { name: 'form' }).click()
  await userEvent.keyboard('{Delete}')
  expect(names()).toBe('a b c')
  // The same key does delete once the row is clicked again, which shows that the click outside
  // made the difference.
  await row('b').click(ON_NUMBER)
  await userEvent.keyboard('{Delete}')
  expect(names()).toBe('a c')
})

test('the delete button of a row deletes this row with its block, but not the selected rows', async () => {
  const { names } = await openList(['a', 'b', 'If', 'c', 'IfEnd', 'd'])
  await row('b').click({ ...ON_NUMBER, modifiers: ['Shift'] })
  await row('If').hover()
  // After the first click, the next row can move under the pointer. The second click of the
  // double-click must not delete 'd' as well.
  await row('If').getByTitle('Delete').dblClick()
  expect(names()).toBe('a b d')

  await row('a').click(ON_NUMBER)
  await row('d').click({ ...ON_NUMBER, modifiers: ['Control'] })
  // A right click on a row that belongs to the selection keeps the selection, so the menu deletes
  // both 'a' and 'd'.
  await row('a').click({ ...ON_NUMBER, button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  expect(names()).toBe('b')
})

test.each([
  ['run from an action inside a block', '{Control>}{Alt>}h{/Alt}{/Control}', 'Cannot run from here'],
  [
    'ungroup an action that is no group',
    '{Control>}{Shift>}g{/Shift}{/Control}',
    'Only grouped nodes can be ungrouped',
  ],
])(
  "if a shortcut can't be used for the selected action (%s), a warning is displayed",
  async (_, keys, warning) => {
    // Inside the block, 'a' has level 2, but a run can start from level 1 only. It is no group
    // either, so each shortcut meets the refusal of its menu item.
    const { toasts } = await openList(['If', 'a', 'IfEnd'])
    await row('a').click(ON_NUMBER)
    await userEvent.keyboard(keys)
    expect(toasts).toEqual([warning])
  },
)

test('while a robot is running, the run commands in the context menu of an action are disabled', async () => {
  await openList(['a'])
  // A single, enabled action on level 1 gives these commands no reason to refuse, so only the
  // running state can disable them.
  useRunningStore().running = 'debug'
  await row('a').click({ ...ON_NUMBER, button: 'right' })
  for (const name of ['Run from here', 'Run debug']) {
    await expect.element(page.getByRole('menuitem', { name })).toBeDisabled()
  }
})

test('if a block is collapsed, an action can still be dragged to a position below this block', async () => {
  const { names } = await openList(['a', 'If', 'b', 'c', 'IfEnd', 'd', 'e'])
  await row('If').getByTitle('Collapse').click()
  // The list shows a, If, IfEnd, d and e, so 'e' is entry 4 there but index 6 in the flow. The
  // drop has to use the flow index.
  await dragAbove('a', 'e')
  // This drag must change nothing. Otherwise the end of the block would move below 'd' and 'a',
  // and the block would swallow them.
  await dragAbove('IfEnd', 'e')
  expect(names()).toBe('If b c IfEnd d a e')
})

test('if an action from the palette is still loading after the drop, a placeholder marks its position', async () => {
  const { answers, usual, names } = await openList(['If', 'IfEnd'])
  const list = '/api/robot/atom-new/list'
  const definition = createDeferred<unknown>()
  // Holds back the definition of the action, so that the time between the drop and the insertion
  // can be observed.
  answers[list] = () => definition.promise
  await page
    .getByRole('button', { name: 'palette' })
    .dropTo(row('IfEnd'), { targetPosition: { x: 200, y: 4 } })
  const getRowWithPlaceholder = () => document.querySelector('.flow-drop-place')?.parentElement?.textContent
  await expect.poll(getRowWithPlaceholder).toBeTruthy()
  // Later requests get the usual answer again. Only the request that is already waiting needs to
  // be resolved by hand.
  answers[list] = usual[list]
  definition.resolve((usual[list] as (asked: unknown) => unknown)({ keys: ['Common.print'] }))
  await expect.poll(names).toBe('If Print IfEnd')
  expect(getRowWithPlaceholder()).toBeUndefined()
})

test('if undo removes an action inside a collapsed block, the block expands and shows the next action', async () => {
  const otherRows = Array.from({ length: 30 }, (_, index) => `step ${index}`)
  const { flow } = await openList(['If', ...otherRows, 'next', 'IfEnd'])
  // If is at index 0 and the 30 steps at 1 to 30, so the new action goes to index 31, directly
  // before 'next'. Undo removes it, and 'next' takes over its index.
  useProjectDocStore().setNodes(flow.nodes.toSpliced(31, 0, createNode()))
  await row('If').getByTitle('Collapse').click()
  useProjectDocStore().undo()
  expect(flow.activeAtom?.alias).toBe('next')
  await expect.element(row('next')).toBeInViewport()
})

test('if a search result is inside a collapsed block, the block expands and shows the result', async () => {
  // With this many rows, the test also shows that the list renders just the rows near the visible
  // area: fewer than 50 elements exist after the block has expanded.
  const otherRows = Array.from({ length: 10_000 }, (_, index) => `step ${index}`)
  const { flow } = await openList(['If', 'axb', ...otherRows, 'one a.b', 'IfEnd', 'two A.B'])
  await row('If').getByTitle('Collapse').click()
  await expect.poll(() => rows.elements()).toHaveLength(3)

  await userEvent.keyboard('{Control>}f{/Control}')
  // The dot is an ordinary character and case is ignored: 'axb' doesn't match, but 'two A.B' does.
  // This gives two results.
  await page.getByRole('textbox').fill('a.b')
  await expect.element(page.getByText('1/2')).toBeVisible()
  await expect.element(row('one a.b')).toBeInViewport()
  expect(rows.elements().length).toBeLessThan(50)

  // From the first result, the arrow key wraps around to the last one.
  await userEvent.keyboard('{ArrowUp}')
  expect(flow.activeAtom?.alias).toBe('two A.B')

  // After a click outside the flow, the arrow keys must not move to another search result. In a form, they
  // select an option.
  await page.getByRole('button', { name: 'form' }).click()
  await userEvent.keyboard('{ArrowDown}')
  expect(flow.activeAtom?.alias).toBe('two A.B')

  // The active row stays active after it was renamed and no longer matches the search.
  flow.setFormItemValue('anotherName', 'two', flow.activeId ?? '')
  await expect.element(page.getByText('1/1')).toBeVisible()
  expect(flow.activeAtom?.alias).toBe('two')
})

test.each(['if', 'ifend'])(
  'if the search for %j finds the start or end of a collapsed block, the block expands',
  async (sought) => {
    await openList(['If', 'a', 'IfEnd'])
    await row('If').getByTitle('Collapse').click()
    // The start and the end of a collapsed block stay visible as two rows. The match itself is
    // therefore never hidden, and yet the block has to expand.
    await expect.poll(() => rows.elements()).toHaveLength(2)
    await userEvent.keyboard('{Control>}f{/Control}')
    await page.getByRole('textbox').fill(sought)
    await expect.element(row('a')).toBeVisible()
  },
)

test('if the user opens another flow during a search, the first search result in that flow is selected', async () => {
  const { flow, show } = await openList(['a', 'hit'], {
    sub: ['b', 'hit in sub', 'other hit', 'c'],
    py: [],
  })
  const active = () => flow.activeAtom?.alias
  await userEvent.keyboard('{Control>}f{/Control}')
  await page.getByRole('textbox').fill('hit')
  await expect.poll(active).toBe('hit')
  await show('sub')
  await expect.poll(active).toBe('hit in sub')

  await show('py')
  // The search disappears while 'py' is open, but keeps its text for the next flow that displays
  // it.
  await expect.element(page.getByRole('search')).not.toBeInTheDocument()
  await show('sub')
  await expect.element(page.getByRole('textbox')).toHaveValue('hit')

  const last = flow.nodes.at(-1)?.id ?? ''
  await show('main')
  await expect.poll(active).toBe('hit')
  // Here the flow is opened to show a certain action. The search still counts its two results in
  // 'sub', but must not move the selection from 'c' to the first of them.
  await showAtom({ processId: 'sub', atomId: last })
  await expect.element(page.getByText('1/2')).toBeVisible()
  expect(active()).toBe('c')
})

test("if a run can't start because an AI-proposed action isn't accepted yet, a button selects this action", async () => {
  const { flow, names } = await openList(['a', 'b', 'c', 'd'])
  const [, second, third] = flow.nodes
  flow.setNodeFlag([second?.id ?? '', third?.id ?? ''], 'pendingConfirm', true)
  useEditorRunStore().startRun()
  // The first of the two proposed actions is removed while the warning is displayed. The button
  // must then select the remaining one, so it can't rely on a target chosen when the warning
  // appeared.
  rejectDraftAtom(second?.id ?? '')
  expect(names()).toBe('a c d')
  await page.getByRole('alert').getByRole('button').last().click()
  expect(flow.activeId).toBe(third?.id)
})
