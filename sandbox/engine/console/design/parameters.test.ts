/*
 * Follows parameters through adding, updating, copying and deletion, for the main flow, a
 * subprocess and a Python module of one robot. The steps build on each other, so their order
 * matters.
 */
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'
import { storeRobot } from '../../test-robots'

const engine = await startTestEngine()

test('if a flow is copied or deleted, its parameters are copied or deleted too', async () => {
  const robot = await storeRobot(engine, '参数')
  const { robotId } = robot
  const list = (of: object) => engine.post<object[]>('/api/robot/param/all', { robotId, ...of })
  const processId = await robot.addProcess('子流程', [])
  const moduleId = await robot.addModule('模块', '')
  // The name "a" is used three times without conflict, because names only have to differ within
  // one flow or module.
  const idOfMainFlowParameter = await robot.addParameter('a')
  await robot.addParameter('a', { moduleId })
  await robot.addParameter('a', { processId })
  const id = await robot.addParameter('b', { processId })

  await expect(robot.addParameter('a')).rejects.toThrow('参数名已存在')
  await expect(engine.post('/api/robot/param/update', { id, varName: 'a' })).rejects.toThrow('参数名已存在')
  await engine.post('/api/robot/param/update', { id, varName: 'b', varDirection: 1, varValue: '0' })
  expect(await list({})).toMatchObject([{ id: idOfMainFlowParameter, processId: robot.processId }])
  expect(await list({ moduleId })).toMatchObject([{ varName: 'a', moduleId }])

  // The original is deleted before the copy's parameters are read, which shows that the copy has
  // rows of its own.
  const copy = await engine.post<{ id: string }>('/api/robot/process/copy', { processId, type: 'process' })
  await engine.post('/api/robot/process/delete', { processId })
  expect(await list({ processId: copy.id })).toMatchObject([
    { varName: 'a' },
    { varDirection: 1, varValue: '0' },
  ])
  // Deleting the flow has removed its parameter rows from the table, not merely hidden them from
  // the list.
  expect(engine.wholeState.parameters.has(id)).toBe(false)
  await engine.postQuery('/api/robot/param/delete', { id: idOfMainFlowParameter })
  expect(await list({})).toEqual([])
})
