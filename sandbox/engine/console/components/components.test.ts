import { expect, test } from 'vitest'
import { node, parameter, pieces, print, python, variable } from '../../samples/flow-builder'
import { publishDraft } from '../../state/robot-versions'
import type { SavedNode } from '../../state/saved-flow'
import { startTestEngine } from '../../test-engine'
import { startRun, storeComponent, storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const path = (name: string) => `/api/robot/component/${name}`

const calling = (componentId: string, version: number): SavedNode => ({
  ...print(),
  key: `Code.Component.${componentId}`,
  alias: 'Greet',
  version,
  inputList: [{ key: 'who', value: pieces('Ada') }],
  outputList: [{ key: 'c_variable_1', value: pieces('greeting', 'var') }],
})
const giving = (...value: unknown[]) => node('Data.set_variable', { value, variable: 'p_variable_1' })

async function run(robotId: string, request?: object) {
  const started = await startRun(engine, robotId, request)
  await started.end()
  return started
}

test('components have names, copies and versions of their own', async () => {
  const { robotId: componentId, publish } = await storeComponent(engine, 'Tax', [print('1')])
  const listed = async () =>
    (await engine.post<{ records: object[] }>(path('page-list'), { name: 'tax' })).records
  await storeRobot(engine, 'Tax')
  expect(await engine.post(path('check-name'), { name: 'Tax' })).toBe(true)
  expect(await engine.post(path('check-name'), { name: 'Tax', componentId })).toBe(false)
  await expect(storeComponent(engine, 'Tax')).rejects.toThrow()
  expect(await listed()).toMatchObject([{ componentId, version: 0, transformStatus: 'editing' }])

  await publish({ updateLog: 'First', introduction: 'Adds tax' })
  await expect(publish({ nextVersion: 1 })).rejects.toThrow()
  await publish({ name: 'Taxes' })
  expect(await engine.get(path('info'), { componentId })).toMatchObject({
    name: 'Taxes',
    introduction: 'Adds tax',
    versionInfoList: [{ version: 2 }, { version: 1, updateLog: 'First' }],
  })
  await engine.get(path('copy'), { componentId, name: 'Tax 2' })
  await engine.get(path('delete'), { componentId })
  expect(await listed()).toMatchObject([{ name: 'Tax 2', version: 0 }])
})

test('a published robot runs the version that it was built with, and keeps it from deletion', async () => {
  const component = await storeComponent(engine, 'Greet', [giving('Hello ', python('who.upper()'))])
  const componentId = component.robotId
  await component.addParameter('who')
  await component.addParameter('p_variable_1', { varDirection: 1 })
  await component.publish()
  const robot = await storeRobot(engine, 'Caller', [calling(componentId, 1), print(variable('greeting'))])
  const use = { robotId: robot.robotId, componentId }
  await engine.post('/api/robot/component-robot-use/add', use)
  publishDraft(engine.wholeState, robot.robotId)

  await component.addParameter('mark', { varValue: '!' })
  await component.save([giving('Hi ', parameter('who'), parameter('mark'))])
  await component.publish()
  await robot.save([calling(componentId, 2), print(variable('greeting'))])
  const parameters = { robotId: componentId, processId: component.processId, robotVersion: 1 }
  expect(await engine.post('/api/robot/param/all', parameters)).toHaveLength(2)
  expect((await run(robot.robotId)).printed()).toEqual(['Hi Ada!'])
  expect((await run(robot.robotId, { exec_position: 'EXECUTOR' })).printed()).toEqual(['Hello ADA'])

  await engine.post('/api/robot/component-robot-use/delete', use)
  await expect(engine.get(path('delete'), { componentId })).rejects.toThrow('Caller')
})

test.each<[string, (id: string) => SavedNode[], number, string]>([
  ['its error', () => [print('a'), node('Common.raise', { message: 'No stock' })], 1, 'No stock'],
  ['a version that is not there', () => [], 2, '已不存在'],
  ['a call of itself', (id) => [calling(id, 1)], 1, '不能再使用组件'],
])('the calling row is blamed for %s', async (name, flow, version, reason) => {
  const component = await storeComponent(engine, name)
  await component.save(flow(component.robotId))
  await component.publish()
  const call = calling(component.robotId, version)
  const { frames } = await run((await storeRobot(engine, name, [call])).robotId)
  const placed = frames.map(({ data }) => data).filter(({ line_id }) => line_id)
  expect(placed.every(({ line_id }) => line_id === call.id)).toBe(true)
  expect(placed.at(-1)).toMatchObject({ log_level: 'error', msg_str: expect.stringContaining(reason) })
})
