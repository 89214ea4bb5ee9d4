/*
 * Checks that a robot's list of Python packages holds one entry per package name.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID as robotId } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

test('if a Python package is added to a robot twice, the second version replaces the first version', async () => {
  const list = () => engine.post<{ id: string }[]>('/api/robot/require/list', { robotId })
  const add = (packageVersion: string) =>
    engine.post('/api/robot/require/add', { robotId, packageName: 'requests', packageVersion, mirror: 'm' })
  // A package may be added without a version or mirror. It also shows that replacing "requests"
  // leaves other packages alone.
  await engine.post('/api/robot/require/add', { robotId, packageName: 'openpyxl' })
  await add('2.31.0')
  await add('2.32.0')
  // The replaced entry keeps its place after "openpyxl", because its row is changed rather than
  // removed and added again.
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
