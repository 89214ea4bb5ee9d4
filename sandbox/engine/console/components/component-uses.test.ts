/*
 * Follows one component through publishing, use by the sample robot, an update and blocking. The
 * steps build on each other, because each one changes the versions or the use that the next one
 * expects.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'
import { storeComponent } from '../../test-robots'

const engine = await startTestEngine()

test('a robot keeps the version of a reusable component until the user selects a newer version', async () => {
  const { robotId: componentId, publish } = await storeComponent(engine, '组件')
  const sendRequest = (path: string, more = {}) =>
    engine.post(`/api/robot/${path}`, { robotId: SAMPLE_ROBOT_ID, componentId, ...more })
  // The component has no published version yet, so the editor doesn't offer it.
  expect(await sendRequest('component/editing/list')).toEqual([])

  await publish()
  await sendRequest('component-robot-use/add')
  // This publishes version 2, but the robot added the component at version 1 and has to keep it.
  await publish()
  expect(await sendRequest('component/editing/list')).toMatchObject([
    { name: '组件', version: 1, isLatest: 0 },
  ])
  // Version 3 doesn't exist: the component has been published only twice.
  await expect(sendRequest('component-robot-use/update', { componentVersion: 3 })).rejects.toThrow()
  await sendRequest('component-robot-use/update', { componentVersion: 2 })
  await sendRequest('component-robot-block/add')
  // A blocked component disappears from the list of actions but remains in the list where the user
  // manages components.
  expect(await sendRequest('component/editing/list')).toEqual([])
  expect(await sendRequest('component/editing/manage-list')).toMatchObject([{ blocked: 1, isLatest: 1 }])
})
