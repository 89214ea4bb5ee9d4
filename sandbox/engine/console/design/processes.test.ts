/*
 * Runs the requests for flows and Python modules against one engine with the sample robot. The
 * tests share this engine, so flows and modules created by one test are still there in the next.
 * The last test leaves the main flow with unusable content, so tests that need a working main flow
 * have to come before it.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID as robotId } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

interface Entry {
  resourceId: string
  name: string
  resourceCategory: string
}

interface Copy {
  id: string
  name: string
}

const entries = () => engine.post<Entry[]>('/api/robot/module/processModuleList', { robotId })

test('every flow of a robot can be deleted except the main flow', async () => {
  // The suggested name is free until a flow is created with it. Afterwards the server suggests
  // another one and refuses the first.
  const processName = await engine.post<string>('/api/robot/process/name', { robotId })
  const newProcess = { robotId, processName }
  const { processId } = await engine.post<{ processId: string }>('/api/robot/process/create', newProcess)
  expect(await engine.post('/api/robot/process/name', { robotId })).not.toBe(processName)
  await expect(engine.post('/api/robot/process/create', newProcess)).rejects.toThrow(processName)

  const processJson = JSON.stringify([{ id: 'bh1', alias: '等待' }])
  await engine.post('/api/robot/process/save', { robotId, processId, processJson })
  // The copy is made before the original is renamed and deleted, so the later checks show that it
  // has its own content and name.
  const copy = await engine.postQuery<Copy>('/api/robot/process/copy', {
    robotId,
    processId,
    type: 'process',
  })
  await engine.post('/api/robot/process/rename', { robotId, processId, processName: '下载' })
  expect(await engine.post('/api/robot/process/process-json', { robotId, processId: copy.id })).toBe(
    processJson,
  )

  // The main flow is expected as the first entry. The last test relies on the same order to find
  // it.
  const [main, ...others] = await entries()
  expect(main).toMatchObject({ name: '主流程', resourceCategory: 'process' })
  expect(others.map(({ name }) => name)).toEqual(expect.arrayContaining(['下载', copy.name]))

  const remove = (id: string) => engine.post('/api/robot/process/delete', { robotId, processId: id })
  // Refusing to delete the main flow is a normal answer of `false`, not an error.
  expect(await remove(main!.resourceId)).toBe(false)
  expect(await remove(processId)).toBe(true)
  expect((await entries()).map(({ resourceId }) => resourceId)).not.toContain(processId)
})

test('a copy of a Python module keeps its code after the original module was deleted', async () => {
  const moduleName = await engine.get<string>('/api/robot/module/newModuleName', { robotId })
  const { moduleId } = await engine.post<{ moduleId: string }>('/api/robot/module/create', {
    robotId,
    moduleName,
  })
  // The Chinese text and the line break show that the code passes through saving, copying and
  // opening unchanged.
  await engine.post('/api/robot/module/save', { robotId, moduleId, moduleContent: 'x = "中文"\n' })
  // The copy request serves both kinds, so the module's id travels as `processId` and `type` tells
  // which kind it is.
  const query = { robotId, processId: moduleId, type: 'module' }
  const copy = await engine.postQuery<Copy>('/api/robot/process/copy', query)
  await engine.get('/api/robot/module/delete', { moduleId })

  const opened = await engine.post('/api/robot/module/open', {
    moduleId: copy.id,
    robotId,
    mode: 'EDIT_PAGE',
  })
  expect(opened).toEqual({ moduleContent: 'x = "中文"\n' })
  const modules = (await entries()).filter(({ resourceCategory }) => resourceCategory === 'module')
  // The exact list shows that the sample module and the copy are left, and that the deleted
  // original is gone.
  expect(modules.map(({ name }) => name)).toEqual(['金额计算', copy.name])
})

test('a request to save a flow returns the status 400 if the content is not valid JSON', async () => {
  const processId = (await entries())[0]!.resourceId
  const save = (processJson: string) => engine.post('/api/robot/process/save', { processId, processJson })
  await expect(save('[{')).rejects.toThrow('HTTP 400')
  // "{}" is valid JSON, so saving accepts it. Only running the robot fails, because the main flow
  // now holds an object where a new flow holds a list, "[]".
  await save('{}')
  await expect(engine.post('/scheduler/executor/run', { project_id: robotId })).rejects.toThrow('HTTP 400')
})
