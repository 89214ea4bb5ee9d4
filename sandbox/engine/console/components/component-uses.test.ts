import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'
import { storeComponent } from '../../test-robots'

const engine = await startTestEngine()

test('a robot keeps the version of a component that it uses, and may block it', async () => {
  const { robotId: componentId, publish } = await storeComponent(engine, '组件')
  const ask = (path: string, more = {}) =>
    engine.post(`/api/robot/${path}`, { robotId: SAMPLE_ROBOT_ID, componentId, ...more })
  expect(await ask('component/editing/list')).toEqual([])

  await publish()
  await ask('component-robot-use/add')
  await publish()
  expect(await ask('component/editing/list')).toMatchObject([{ name: '组件', version: 1, isLatest: 0 }])
  await expect(ask('component-robot-use/update', { componentVersion: 3 })).rejects.toThrow()
  await ask('component-robot-use/update', { componentVersion: 2 })
  await ask('component-robot-block/add')
  expect(await ask('component/editing/list')).toEqual([])
  expect(await ask('component/editing/manage-list')).toMatchObject([{ blocked: 1, isLatest: 1 }])
})
