/*
 * Browser tests for the editor's bottom panel: which tabs it displays, when it opens or collapses
 * by itself, and how it works together with runs, the reference search and the form on the right.
 * `openPanel` loads a fake robot and mounts the panel in a small host that owns the `collapsed`
 * state. The tests then change the stores directly or click in the page, and read the result from
 * `tabs()` and `collapsed`. Store changes reach the panel through Vue's watchers, so most checks
 * poll or wait for `nextTick`.
 */
import { emitPageEvent } from '@/automation/project/document/document-events'
import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { useRunningStore } from '@/automation/run/running-store'
import { getActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h, KeepAlive, nextTick, ref } from 'vue'
import RightPanel from '../right-panel/RightPanel.vue'
import BottomPanel from './BottomPanel.vue'
import { useReferenceSearchStore } from './reference-search-store'

/**
 * Returns the tab titles in display order, with an asterisk before the selected one, for example
 * `*Log`. One comparison thus checks the order, the titles and the selection.
 */
const tabs = () =>
  page
    .getByRole('tab')
    .elements()
    .map((tab) => `${tab.ariaSelected === 'true' ? '*' : ''}${tab.textContent.trim()}`)

async function openPanel(...content: Parameters<typeof openFakeRobot>) {
  await page.viewport(1280, 750)
  const robot = await openFakeRobot(...content)
  // The panel doesn't keep this state itself. It emits `update:collapsed`, and `onCollapse` writes
  // the value back, so a test can read here what the panel asked for.
  const collapsed = ref(true)
  const onCollapse = (value: boolean) => (collapsed.value = value)
  const isShown = ref(true)
  const panel = () =>
    h(BottomPanel, { height: 251, collapsed: collapsed.value, 'onUpdate:collapsed': onCollapse })
  // `KeepAlive` deactivates the panel instead of unmounting it when `isShown` becomes false. Its
  // watchers can therefore still exist while another screen is open, which the test about hidden
  // editors depends on.
  const Host = () => h(KeepAlive, () => isShown.value && panel())
  // The panel must use the Pinia instance that is already active. With another one, it would not
  // see the changes that the tests make to the stores.
  const { container } = render(Host, { global: { plugins: [getActivePinia()!] } })
  return { ...robot, collapsed, container, isShown }
}

test('if a debug run starts, the bottom panel opens and displays the variables of the run', async () => {
  const { collapsed } = await openPanel({ main: [] })
  const running = useRunningStore()
  running.running = 'debug'
  running.debugDataVar = { order: { value: { amount: 3 }, types: 'Unlisted' } }
  await expect.element(page.getByRole('row', { name: 'order {"amount":3} Unlisted' })).toBeVisible()
  expect([collapsed.value, tabs().at(-1)]).toEqual([false, '*Debug log'])

  // The end of the debug run removes the debug tab, so the selection has to move to a tab that
  // still exists. The fourth title comes from the state of the configuration parameters and is
  // left open here.
  running.running = 'free'
  await expect
    .poll(tabs)
    .toEqual(['*Log', 'Element management', 'Image management', expect.any(String), 'Data Sheet'])
})

test('if a run starts while another screen is open, the bottom panel of the editor stays collapsed', async () => {
  const { collapsed, isShown } = await openPanel({ main: [] })
  const running = useRunningStore()
  // The hidden case must come first: the second pass opens the panel, and nothing collapses it
  // again afterwards.
  for (const isEditorOpen of [false, true]) {
    isShown.value = isEditorOpen
    // Lets `KeepAlive` deactivate or reactivate the panel before the run starts. Without this
    // wait, both changes would reach the panel in the same update.
    await nextTick()
    running.running = 'run'
    await nextTick()
    expect(collapsed.value).toBe(!isEditorOpen)
    // Back to `free`, so that the next pass sees a real change to `run`.
    running.running = 'free'
    await nextTick()
  }
})

test("if a run ends while the user works in a tab, the bottom panel doesn't switch to the log", async () => {
  await openPanel({ main: [] })
  const running = useRunningStore()
  const parameters = page.getByRole('tab', { name: 'Configuration parameters' })
  for (const isTabFocused of [true, false]) {
    running.running = 'run'
    // The start of a run selects the log. Wait for that before clicking, or the late switch would
    // undo the click.
    await expect.poll(() => tabs()[0]).toBe('*Log')
    await parameters.click()
    // Focus inside the tab's content is what counts as working in it. In the second pass the tab
    // is merely clicked, and the log takes over when the run ends.
    if (isTabFocused) page.getByRole('tabpanel').element().focus()
    running.running = 'free'
    await expect.element(parameters).toHaveAttribute('aria-selected', String(isTabFocused))
  }
})

test('if the user searches for calls of a sub-flow, the bottom panel hides all tabs except the results', async () => {
  const call = createNode('Script.process', 'sub')
  // The flow `other` calls `sub` in its second action, hence one result, displayed as `Row: 2`.
  const { collapsed, process, flow } = await openPanel({ main: [], sub: [], other: [createNode(), call] })
  useReferenceSearchStore().search('sub')
  await expect.poll(tabs).toEqual(['*Subprocess references (1)'])

  await page.getByRole('button', { name: 'other Row: 2' }).click()
  await expect.poll(() => [process.activeProcessId, flow.activeId]).toEqual(['other', call.id])
  // Following a result brings the permanent tabs back, but the results stay open and selected as
  // the last tab, so the user can go on to another one.
  expect(tabs()).toEqual([
    'Log',
    'Element management',
    'Image management',
    expect.any(String),
    'Data Sheet',
    '*Subprocess references (1)',
  ])

  await page.getByRole('tab', { name: 'Log' }).click()
  // Searching for the same flow again must hide the other tabs again, even though the results tab
  // already exists.
  useReferenceSearchStore().search('sub')
  await expect.poll(tabs).toEqual(['*Subprocess references (1)'])

  await page.getByRole('button', { name: 'Close' }).click()
  await expect.poll(() => [collapsed.value, tabs()[0]]).toEqual([true, '*Log'])
})

test.each([980, 650, 360])(
  'if the bottom panel is %i pixels wide, all of its tabs and the buttons for new entries are visible',
  async (width) => {
    const { container } = await openPanel({ main: [] })
    // Narrows the panel itself, while the browser window keeps its 1280 pixels. Layout rules that
    // depend on the window width would not react to this.
    container.style.width = `${width}px`
    await page.getByRole('tab', { name: 'Configuration parameters' }).click()
    await expect.element(page.getByRole('button', { name: 'Add Parameter' })).toBeVisible()
    for (const tab of page.getByRole('tab').all()) await expect.element(tab).toBeInViewport({ ratio: 0.95 })
    await page.getByRole('tab', { name: 'Image management' }).click()
    await expect.element(page.getByRole('button', { name: 'Pickup image' })).toBeInViewport({ ratio: 0.95 })
  },
)

test('if the user clicks an empty part of the bottom tab bar, the form of the selected action closes', async () => {
  await openPanel({ main: [createNode()] })
  render(RightPanel)
  emitPageEvent('toggleAtomForm', true)
  const form = page.getByRole('tabpanel', { name: 'Node parameters' })
  await expect.element(form).toBeVisible()
  // Selecting a tab is not a click on an empty part of the bar, so the form has to survive it.
  await page.getByRole('tab', { name: 'Data Sheet' }).click()
  await expect.element(form).toBeVisible()
  // `BottomPanel` was rendered before `RightPanel`, so the first tab list is the bottom bar. The
  // position lies to the right of the last tab.
  await page
    .getByRole('tablist')
    .first()
    .click({ position: { x: 800, y: 20 } })
  await expect.element(form).not.toBeInTheDocument()
})

test.each([
  ['disabled', { ...createNode(), disabled: true }],
  ['trigger', createNode('Mail.arrival')],
])(
  'if the user runs a flow that contains only a %s action, an error appears and no run starts',
  async (kind, node) => {
    // The stored flow doesn't say that this action is a trigger. Only `isTrigger` in the action definition
    // does.
    const atomContent = JSON.stringify({ key: 'Mail.arrival', version: 1, title: 'Mail', isTrigger: true })
    const { collapsed, asked, toasts } = await openPanel(
      { main: [node] },
      { '/api/robot/atom-new/list': [{ atomContent }] },
    )
    const run = useEditorRunStore()
    run.startRun()
    // `startRun` isn't awaited, so poll for the message. Comparing the whole list also rules out a
    // second toast.
    await expect.poll(() => toasts).toEqual([run.precheckMessage])
    expect(run.precheckProblems).toMatchObject([{ index: 0, kind }])
    expect([useRunningStore().running, collapsed.value]).toEqual(['free', true])
    // The check must stop the run before the engine is asked. The state `free` alone would not
    // prove that, because a request could have been sent and refused.
    expect(asked).not.toContain('/scheduler/executor/run')
  },
)
