import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID as robotId } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

test('a robot needs each package once, in the version that was installed last', async () => {
  const list = () => engine.post<{ id: string }[]>('/api/robot/require/list', { robotId })
  const add = (packageVersion: string) =>
    engine.post('/api/robot/require/add', { robotId, packageName: 'requests', packageVersion, mirror: 'm' })
  await add('2.31.0')
  await add('2.32.0')
  const [openpyxl, requests, ...others] = await list()
  expect(requests).toEqual({
    id: requests!.id,
    packageName: 'requests',
    packageVersion: '2.32.0',
    mirror: 'm',
  })
  expect(others).toEqual([])

  await engine.post('/api/robot/require/delete', { robotId, idList: [openpyxl!.id] })
  expect(await list()).toEqual([requests])
})

test('the version of a package is that in the environment of the robot', async () => {
  const version = (name: string) =>
    engine.post('/scheduler/package/version', { project_id: robotId, package: name })
  expect(await version('openpyxl')).toEqual({ version: '3.1.5' })
  expect(await version('unknown')).toEqual({ version: '' })
})
