import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { nodeOf, openFakeRobot } from '@/automation/project/fake-robot'
import { useRunningStore } from '@/automation/run/running-store'
import { getActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import BottomPanel from './BottomPanel.vue'
import { useReferenceSearchStore } from './reference-search-store'

const tabs = () =>
  page
    .getByRole('tab')
    .elements()
    .map((tab) => `${tab.ariaSelected === 'true' ? '*' : ''}${tab.textContent.trim()}`)

async function openPanel(content: Parameters<typeof openFakeRobot>[0]) {
  await page.viewport(1280, 750)
  const robot = await openFakeRobot(content)
  const collapsed = ref(true)
  const onCollapse = (value: boolean) => (collapsed.value = value)
  const Host = () =>
    h(BottomPanel, { height: 251, collapsed: collapsed.value, 'onUpdate:collapsed': onCollapse })
  const { container } = render(Host, { global: { plugins: [getActivePinia()!] } })
  return { ...robot, collapsed, container }
}

test('a debug run opens the panel on its variables, and leaves the log behind', async () => {
  const { collapsed } = await openPanel({ main: [] })
  const running = useRunningStore()
  running.running = 'debug'
  running.debugDataVar = { order: { value: { amount: 3 }, types: 'Unlisted' } }
  await expect.element(page.getByRole('row', { name: 'order {"amount":3} Unlisted' })).toBeVisible()
  expect([collapsed.value, tabs().at(-1)]).toEqual([false, '*Debug log'])

  running.running = 'free'
  await expect
    .poll(tabs)
    .toEqual(['*Log', 'Element management', 'Image management', expect.any(String), 'Data Sheet'])
})

test('the end of a run shows the log, but takes nobody out of a tab that they work in', async () => {
  await openPanel({ main: [] })
  const running = useRunningStore()
  const parameters = page.getByRole('tab', { name: 'Configuration parameters' })
  for (const isAtWork of [true, false]) {
    running.running = 'run'
    await expect.poll(() => tabs()[0]).toBe('*Log')
    await parameters.click()
    if (isAtWork) page.getByRole('tabpanel').element().focus()
    running.running = 'free'
    await expect.element(parameters).toHaveAttribute('aria-selected', String(isAtWork))
  }
})

test('a search for callers stands alone, leads to the atom, and takes the panel with it', async () => {
  const call = nodeOf('Script.process', 'sub')
  const { collapsed, process, flow } = await openPanel({ main: [], sub: [], other: [nodeOf(), call] })
  useReferenceSearchStore().search('sub')
  await expect.poll(tabs).toEqual(['*Subprocess references (1)'])

  await page.getByRole('button', { name: 'other Row: 2' }).click()
  await expect.poll(() => [process.activeProcessId, flow.activeId]).toEqual(['other', call.id])
  expect(tabs()).toEqual([
    'Log',
    'Element management',
    'Image management',
    expect.any(String),
    'Data Sheet',
    '*Subprocess references (1)',
  ])

  await page.getByRole('button', { name: 'Close' }).click()
  await expect.poll(() => [collapsed.value, tabs()[0]]).toEqual([true, '*Log'])
})

test.each([980, 650, 360])('in a panel of %i pixels every tab stays in the bar', async (width) => {
  const { container } = await openPanel({ main: [] })
  container.style.width = `${width}px`
  await page.getByRole('tab', { name: 'Configuration parameters' }).click()
  await expect.element(page.getByRole('button', { name: 'Add Parameter' })).toBeVisible()
  for (const tab of page.getByRole('tab').all()) await expect.element(tab).toBeInViewport({ ratio: 0.95 })
})

test('a run that the check refuses is not sent, and opens nothing', async () => {
  const { collapsed, asked, toasts } = await openPanel({ main: [{ ...nodeOf(), disabled: true }] })
  const run = useEditorRunStore()
  run.startRun()
  await expect.poll(() => toasts).toEqual([run.precheckMessage])
  expect(run.precheckProblems).toMatchObject([{ index: 0, kind: 'disabled' }])
  expect([useRunningStore().running, collapsed.value]).toEqual(['free', true])
  expect(asked).not.toContain('/scheduler/executor/run')
})
