/*
 * Checks that names of global variables stay unique within a robot when variables are created or
 * saved. It then checks that saving and deleting affect only the intended variable.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID as robotId } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

test('two global variables of a robot cannot have the same name', async () => {
  const all = () =>
    engine.postQuery<{ globalId: string; varName: string }[]>('/api/robot/global/all', { robotId })
  const create = (varName: string) =>
    engine.post('/api/robot/global/create', { robotId, globalId: '', varName, varType: 'Any', varValue: '' })
  await create('g_variable')
  await create('g_variable_1')
  await expect(create('g_variable')).rejects.toThrow('变量名已存在')

  // The sample robot already has one variable, so the two created here come second and third.
  const [, second, third] = await all()
  // Saving a variable under its own name must not count as a clash.
  await engine.post('/api/robot/global/save', { ...second, varValue: '5' })
  await expect(engine.post('/api/robot/global/save', { ...third, varName: 'g_variable' })).rejects.toThrow()
  await engine.post('/api/robot/global/delete', { robotId, globalId: third!.globalId })
  expect((await all()).slice(1)).toEqual([{ ...second, varValue: '5' }])
})
