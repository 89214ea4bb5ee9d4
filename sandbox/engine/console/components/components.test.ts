/*
 * Checks reusable components end to end: their console requests, the version a calling robot runs,
 * and how errors inside a component reach the caller. The tests share one engine and its stored
 * robots, so they work under different names. Calls built by `createComponentCall` go into a
 * robot's flow, and `run` executes that flow before the output is inspected.
 */
import { expect, test } from 'vitest'
import { node, parameter, pieces, print, python, variable } from '../../samples/flow-builder'
import { publishDraft } from '../../state/robot-versions'
import type { SavedNode } from '../../state/saved-flow'
import { startTestEngine } from '../../test-engine'
import { startRun, storeComponent, storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const path = (name: string) => `/api/robot/component/${name}`

/**
 * Starts from a print action and overrides what makes it a component call: the key ends in the
 * component's id, and `version` pins one published version. The result lands in the variable
 * `greeting`, which later actions of the calling flow can print.
 */
const createComponentCall = (componentId: string, version: number): SavedNode => ({
  ...print(),
  key: `Code.Component.${componentId}`,
  alias: 'Greet',
  version,
  inputList: [{ key: 'who', value: pieces('Ada') }],
  outputList: [{ key: 'c_variable_1', value: pieces('greeting', 'var') }],
})
/**
 * Several values form one text: 'Hello ' and `who.upper()` with Ada give 'Hello ADA'.
 */
const setOutput = (...value: unknown[]) => node('Data.set_variable', { value, variable: 'p_variable_1' })

/**
 * Waits until the run has ended, so callers see the complete output and all frames.
 */
async function run(robotId: string, request?: object) {
  const started = await startRun(engine, robotId, request)
  await started.end()
  return started
}

test('a reusable component can be published, renamed, copied and deleted', async () => {
  const { robotId: componentId, publish } = await storeComponent(engine, 'Tax', [print('1')])
  const getComponentList = async () =>
    (await engine.post<{ records: object[] }>(path('page-list'), { name: 'tax' })).records
  // A robot of the same name must not count as a clash. Otherwise the second name check below,
  // which leaves out the component itself, would still return true.
  await storeRobot(engine, 'Tax')
  expect(await engine.post(path('check-name'), { name: 'Tax' })).toBe(true)
  expect(await engine.post(path('check-name'), { name: 'Tax', componentId })).toBe(false)
  await expect(storeComponent(engine, 'Tax')).rejects.toThrow()
  expect(await getComponentList()).toMatchObject([{ componentId, version: 0, transformStatus: 'editing' }])

  await publish({ updateLog: 'First', introduction: 'Adds tax' })
  // Version 1 exists by now, so the next number is 2 and a request for 1 is refused.
  await expect(publish({ nextVersion: 1 })).rejects.toThrow()
  await publish({ name: 'Taxes' })
  expect(await engine.get(path('info'), { componentId })).toMatchObject({
    name: 'Taxes',
    introduction: 'Adds tax',
    versionInfoList: [{ version: 2 }, { version: 1, updateLog: 'First' }],
  })
  await engine.get(path('copy'), { componentId, name: 'Tax 2' })
  await engine.get(path('delete'), { componentId })
  // The copy survives the deletion of its source and starts unpublished, at version 0, although
  // the source had reached version 2.
  expect(await getComponentList()).toMatchObject([{ name: 'Tax 2', version: 0 }])
})

test('if a reusable component gets a new version, a published robot still runs the old version', async () => {
  const component = await storeComponent(engine, 'Greet', [setOutput('Hello ', python('who.upper()'))])
  const componentId = component.robotId
  await component.addParameter('who')
  await component.addParameter('p_variable_1', { varDirection: 1 })
  await component.publish()
  const robot = await storeRobot(engine, 'Caller', [
    createComponentCall(componentId, 1),
    print(variable('greeting')),
  ])
  // The use is recorded before the robot is published, so the published version carries it too.
  // The deletion check at the end depends on that.
  const use = { robotId: robot.robotId, componentId }
  await engine.post('/api/robot/component-robot-use/add', use)
  publishDraft(engine.wholeState, robot.robotId)

  await component.addParameter('mark', { varValue: '!' })
  await component.save([setOutput('Hi ', parameter('who'), parameter('mark'))])
  await component.publish()
  // Only the draft moves to version 2. The robot isn't published again, so its published version
  // still calls version 1.
  await robot.save([createComponentCall(componentId, 2), print(variable('greeting'))])
  const parameters = { robotId: componentId, processId: component.processId, robotVersion: 1 }
  // Version 1 has `who` and `p_variable_1`. The later parameter `mark` must not show up in it.
  expect(await engine.post('/api/robot/param/all', parameters)).toHaveLength(2)
  // The draft runs version 2. The call passes no `mark`, so its default '!' completes 'Hi Ada!'.
  // With the position EXECUTOR the published robot runs, and version 1 still gives 'Hello ADA'.
  expect((await run(robot.robotId)).printed()).toEqual(['Hi Ada!'])
  expect((await run(robot.robotId, { exec_position: 'EXECUTOR' })).printed()).toEqual(['Hello ADA'])

  // This removes the use from the draft only. The published version of Caller still needs the
  // component, so the deletion must fail and name that robot.
  await engine.post('/api/robot/component-robot-use/delete', use)
  await expect(engine.get(path('delete'), { componentId })).rejects.toThrow('Caller')
})

// Each row holds the name, a function that builds the component's flow from its id, the version to
// call, and a part of the expected message. The component is published once, so version 2 doesn't
// exist.
test.each<[string, (id: string) => SavedNode[], number, string]>([
  [
    'one of its actions fails',
    () => [print('a'), node('Common.raise', { message: 'No stock' })],
    1,
    'No stock',
  ],
  ['the selected version does not exist', () => [], 2, '已不存在'],
  ['the component uses itself', (id) => [createComponentCall(id, 1)], 1, '不能再使用组件'],
])(
  'if a reusable component fails because %s, the action that uses the component reports the error',
  async (name, flow, version, reason) => {
    const component = await storeComponent(engine, name)
    // The flow is saved after the component is stored because the row about self-use needs the
    // component's id.
    await component.save(flow(component.robotId))
    await component.publish()
    const call = createComponentCall(component.robotId, version)
    const { frames } = await run((await storeRobot(engine, name, [call])).robotId)
    const messagesWithLine = frames.map(({ data }) => data).filter(({ line_id }) => line_id)
    // Messages must point to the calling action in the outer robot, not to an action inside the
    // component. An empty list would pass here, but the next check would then fail.
    expect(messagesWithLine.every(({ line_id }) => line_id === call.id)).toBe(true)
    expect(messagesWithLine.at(-1)).toMatchObject({
      log_level: 'error',
      msg_str: expect.stringContaining(reason),
    })
  },
)
