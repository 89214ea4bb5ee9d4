/*
 * Checks that data of one workspace stays hidden from the others, and what still works without a
 * sign-in or offline. The tests send requests to one running engine and read its whole state
 * directly where a request would show only the current workspace. They share this state, so
 * records and tasks left by one test are visible to the next. A second engine, started in offline
 * mode, serves the last test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { OFFLINE_SAMPLE_ROBOT_ID, SAMPLE_ROBOT_ID as robotId } from './samples/sample-workspace'
import { startTestEngine } from './test-engine'

const engine = await startTestEngine()
const { processes, modules, globals, tasks } = engine.wholeState
const OTHER_WORKSPACE = '东方贸易'

const belongsToSampleRobot = (row: { robotId: string }) => row.robotId === robotId
/**
 * These searches run while the file loads, before any `beforeEach`, so they read the whole state,
 * which spans workspaces.
 */
const processId = processes.find(belongsToSampleRobot)!.id
const taskId = tasks.find((task) => task.robots.some(belongsToSampleRobot))!.id

const countRecords = async (path: string) => (await engine.post<{ total: number }>(path, {})).total

beforeEach(() => engine.enter())

test.each<[path: string, body: object]>([
  ['/api/robot/module/processModuleList', { robotId }],
  ['/api/robot/process/save', { processId, processJson: '[]' }],
  ['/api/robot/process/copy', { processId, type: 'process' }],
  ['/api/robot/module/open', { moduleId: modules.find(belongsToSampleRobot)!.id }],
  ['/api/robot/global/delete', { globalId: globals.find(belongsToSampleRobot)!.id }],
  ['/scheduler/datatable/open', { project_id: robotId }],
  ['/scheduler/executor/run', { project_id: robotId }],
  ['/trigger/task/run', { task_id: taskId }],
])('if the requested data belongs to another workspace, the request to %s fails', async (path, body) => {
  engine.enter(OTHER_WORKSPACE)
  await expect(engine.post(path, body)).rejects.toThrow('内容不存在')
})

test('the tasks and uploaded files of a workspace are not available in another workspace', async () => {
  const body = new FormData()
  body.append('file', new File(['picture'], 'a.png'))
  const uploaded = await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', body })
  // The same URL is fetched from both workspaces. The request itself names no workspace, so the
  // one entered last decides between 404 and 200.
  const download = engine.url('/api/resource/file/download', { fileId: (await uploaded.json()).data })

  engine.enter(OTHER_WORKSPACE)
  expect((await fetch(download)).status).toBe(404)
  expect(await engine.get('/api/robot/triggerTask/robotExe/list')).toEqual([])
  const details = { taskType: 'manual', taskJson: '{}', exceptional: 'stop', robotInfoList: [] }
  // This name is already used in the first workspace, so the insert also shows that equal names in
  // different workspaces don't collide. The counts of 1 here and 5 there prove that the new task
  // stays where it was created.
  await engine.post('/api/robot/triggerTask/insert', { ...details, name: tasks.get(taskId).name })
  expect(await countRecords('/api/robot/triggerTask/page/list')).toBe(1)

  engine.enter()
  expect((await fetch(download)).status).toBe(200)
  expect(await countRecords('/api/robot/triggerTask/page/list')).toBe(5)
})

test('a task that waits in the queue runs even if the user switches to another workspace', async () => {
  tasks.change(taskId, { queueEnable: 1 })
  await engine.post('/trigger/task/run', { task_id: taskId })
  await engine.post('/trigger/task/run', { task_id: taskId })
  engine.enter(OTHER_WORKSPACE)
  expect(await engine.get('/trigger/task/queue/status')).toMatchObject({ current_tasks: [] })
  // Read the records from the whole state, because the list request returns 0 records in this
  // workspace. The exact comparison needs earlier tests to leave no task records.
  const getTaskResults = () => engine.wholeState.taskRecords.all().map((record) => record.taskExecuteStatus)
  await vi.waitFor(() => expect(getTaskResults()).toEqual(['success', 'success']), 10_000)
  expect(await countRecords('/api/robot/task-execute/list')).toBe(0)
  engine.enter()
  expect(await countRecords('/api/robot/task-execute/list')).toBe(2)
})

test('if nobody is signed in, requests for tasks fail, but local credentials can be read', async () => {
  await engine.post('/api/rpa-auth/logout', {})
  await expect(countRecords('/api/robot/triggerTask/page/list')).rejects.toThrow('401')
  // No global has this ID, so the 401 shows that the sign-in is checked before the lookup.
  await expect(engine.post('/api/robot/global/delete', { globalId: 'none' })).rejects.toThrow('401')
  await expect(engine.post('/scheduler/executor/run', { project_id: robotId })).rejects.toThrow('401')
  expect(await engine.get('/scheduler/credential/list')).toEqual([])
})

const offlineEngine = await startTestEngine({ isOffline: true })

test('in offline mode, the list of robots for scheduled tasks contains only the offline sample robot', async () => {
  const robots = await offlineEngine.get('/api/robot/triggerTask/robotExe/list')
  expect(robots).toMatchObject([{ robotId: OFFLINE_SAMPLE_ROBOT_ID }])
})
