/*
 * Passes recorded steps to `handleRecordSave` and checks what becomes of them in a flow that
 * starts with two nodes. Each test opens a fake robot whose answers can be replaced while it runs,
 * so requests can fail, recover or overlap. A saved step needs two things from the server: the
 * definition of its action and an element created from its pick. The expectations cover the nodes,
 * the selection, the undo history, the messages to the recording windows and the number of
 * simultaneous requests.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { Refusal } from '@/account/fake-service'
import { getRecentAtoms } from '@/automation/flow/recent-atoms'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { windowManager } from '@/foundation/platform/platform'
import { handleRecordSave } from './record-save'

/**
 * The input keys of each action, in order. The expected rows below list their values in this same
 * order.
 */
const parameters = {
  'Code.Group': [],
  'Code.GroupEnd': [],
  'BrowserElement.click': ['element_data', 'button_type'],
  'WinEle.click_element': ['pick', 'click_button', 'click_type'],
  'Common.print': [],
}
const definitions = Object.entries(parameters).map(([key, inputs]) => ({
  atomContent: JSON.stringify({ key, version: 1, title: key, inputList: inputs.map((key) => ({ key })) }),
}))

const atomicTree = ['BrowserElement.click', 'WinEle.click_element'].map((key) => ({ key, title: key }))

/**
 * `pickInfo` is a JSON string whose `path` depends on the type: a single object with `tag` for
 * web, otherwise a list of objects with `tag_name`. `app` ends up as the group name of the created
 * element, so the app "broken" makes the server refuse that element.
 */
const step = (action: string, type: string, app = 'app') => ({
  action,
  pickInfo: JSON.stringify({ app, type, path: type === 'web' ? { tag: 'a' } : [{ tag_name: 'Button' }] }),
})

const openRobot = (availableDefinitions = definitions) =>
  openFakeRobot(
    { main: [createNode(), createNode()] },
    {
      '/api/robot/atom-new/list': availableDefinitions,
      '/api/robot/atom-new/tree': JSON.stringify({ atomicTree }),
      '/api/robot/element/all': [],
      '/api/robot/element/create': ({
        groupName,
        element,
      }: {
        groupName: string
        element: { name: string }
      }) => (groupName === 'broken' ? new Refusal('Full') : { elementId: `id of ${element.name}` }),
    },
  )

test('if the user saves a recording, the recorded clicks are inserted into the flow as one group', async () => {
  const { flow, toasts } = await openRobot()
  flow.selectNodes(flow.nodes[0]?.id ?? '')
  // The second and third entries yield no action, so six recorded entries become four clicks.
  await handleRecordSave([
    step('click-left', 'web'),
    step('get-element-attr', 'uia'),
    { action: 'input' },
    step('click-right', 'web', 'broken'),
    step('click-left-right', 'web'),
    step('click-left-right', 'uia'),
  ])

  // The refused element leaves its input empty but still uses up its number: the web clicks are
  // a_unnamed_1, a failed one, then a_unnamed_3. The button starts at 1 again.
  const element = (name: string) => [{ type: 'element', value: name, data: `id of ${name}` }]
  expect(
    flow.nodes.map(({ key, inputList }) => [key, ...(inputList ?? []).map(({ value }) => value)]),
  ).toEqual([
    ['Common.print', ''],
    ['Code.Group'],
    ['BrowserElement.click', element('a_unnamed_1'), 'click'],
    ['BrowserElement.click', '', 'right'],
    ['BrowserElement.click', element('a_unnamed_3'), 'dbclick'],
    ['WinEle.click_element', element('Button_unnamed_1'), 'left', 'double_click'],
    ['Code.GroupEnd'],
    ['Common.print', ''],
  ])
  // Index 6 is the end of the group: one existing node, the group start at 1, four clicks at 2 to
  // 5. The selection spans the whole group, from 1 to 6.
  expect(flow.indexOfNode(flow.activeId)).toBe(6)
  expect(flow.selectedAtomIds).toEqual(flow.nodes.slice(1, 7).map(({ id }) => id))
  expect(getRecentAtoms().map(({ key }) => key)).toEqual(['WinEle.click_element', 'BrowserElement.click'])
  // The failed click is the fourth recorded entry but counts as step 2, because entries without an
  // action aren't counted.
  expect(toasts.at(-1)).toContain('for step 2.')
  // All recorded steps must be inserted as a single undo step, because the undo history is limited to about
  // 50 steps.
  useProjectDocStore().undo()
  expect(flow.nodes).toHaveLength(2)
})

test('if no recorded step can be converted to an action, the flow stays unchanged', async () => {
  const { flow, asked } = await openRobot()
  await handleRecordSave([step('wait-element-show', 'uia')])
  expect(flow.nodes).toHaveLength(2)
  // No element may be created on the server for a step that isn't inserted.
  expect(asked.filter((path) => path.includes('element/create'))).toEqual([])
})

test.each([
  ['atom-new/list', new Refusal('Busy')],
  ['atom-new/list', []],
  ['element/create', new Refusal('Busy')],
])(
  'if the request %s returns %j, the user can try again to insert the recorded steps',
  async (request, failure) => {
    // The robot opens with the definition of `Common.print` only, so saving a click has to request
    // the missing definition. The complete list is set afterwards and must be in place before
    // `usualResponse` is read below.
    const { flow, answers } = await openRobot(definitions.slice(-1))
    answers['/api/robot/atom-new/list'] = definitions
    const emitTo = vi.spyOn(windowManager, 'emitTo')
    const closeWindow = vi.spyOn(windowManager, 'closeWindow')
    onTestFinished(() => void vi.restoreAllMocks())
    const path = `/api/robot/${request}`
    const { [path]: usualResponse } = answers
    const recorded = [step('click-left', 'web')]

    answers[path] = failure
    const firstAttempt = handleRecordSave(recorded)
    await page.getByRole('button', { name: 'Cancel' }).click()
    await firstAttempt
    // After Cancel, the flow is unchanged and no window is closed. The recording window was only
    // hidden and is shown again, so the recorded steps aren't lost.
    expect([flow.nodes.length, closeWindow.mock.calls]).toEqual([2, []])
    expect(emitTo.mock.calls).toMatchObject([
      [{ target: 'record', type: 'hide' }],
      [{ target: 'record', type: 'show-again' }],
    ])
    const retry = page.getByRole('button', { name: 'Try again' })
    // Wait until the first dialog is gone. Otherwise the check after the second attempt could find
    // the old button.
    await expect.element(retry).not.toBeInTheDocument()

    const secondAttempt = handleRecordSave(recorded)
    await expect.element(retry).toBeVisible()
    // The answer is repaired only while the dialog is open, so this attempt fails once as well and
    // succeeds through the button.
    answers[path] = usualResponse
    await retry.click()
    await secondAttempt
    const click = flow.nodes.find(({ key }) => key === 'BrowserElement.click')
    expect(click?.inputList?.[0]?.value).toMatchObject([{ type: 'element' }])
    expect(closeWindow.mock.calls).toEqual([['record-menu'], ['record']])
    await expect.element(retry).not.toBeInTheDocument()
  },
)

test.each([true, false])(
  "recorded steps are inserted, whether the flow's newest version can be loaded or not (loaded: %s)",
  async (isNewestLoaded) => {
    const { flow, stored, answers } = await openRobot()
    stored.set('main', JSON.stringify([createNode('Common.print', 'theirs')]))
    if (!isNewestLoaded) answers['/api/robot/process/process-json'] = new Error('timeout')
    // Moves the clock ten minutes ahead. Only `Date` is faked, so real timers still run and
    // awaited delays can finish.
    vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(Date.now() + 600_000)
    await handleRecordSave([step('click-left', 'web')])
    // Empty values and nodes without inputs drop out here. If loading fails, the two original
    // nodes therefore leave no trace, and only the element of the click remains.
    const values = flow.nodes.flatMap(({ inputList }) => inputList?.[0]?.value || [])
    expect(values).toEqual(
      [isNewestLoaded && 'theirs', expect.objectContaining({ type: 'element' })].filter(Boolean),
    )
  },
)

test('the client sends at most five elements of a long recording to the server at the same time', async () => {
  const { flow, answers } = await openRobot()
  let pendingRequests = 0
  const pendingCounts: number[] = []
  answers['/api/robot/element/create'] = async () => {
    // The count includes the request itself. The timeout below keeps it pending for a moment so
    // that others can overlap with it; without the wait, every count would be 1.
    pendingCounts.push(++pendingRequests)
    await new Promise((resolve) => setTimeout(resolve))
    pendingRequests--
    return { elementId: '1' }
  }
  await handleRecordSave(Array.from({ length: 12 }, () => step('click-left', 'web')))
  // Two existing nodes, the start and end of the group, and 12 clicks make 16 nodes.
  expect([flow.nodes.length, pendingCounts.length]).toEqual([16, 12])
  // The browser opens at most six connections to a server at the same time. Further requests have to wait,
  // and could time out.
  expect(Math.max(...pendingCounts)).toBeLessThan(6)
})
