import { beforeEach, expect, test, vi } from 'vitest'
import { OFFLINE_SAMPLE_ROBOT_ID, SAMPLE_ROBOT_ID as robotId } from './samples/sample-workspace'
import { startTestEngine } from './test-engine'

const engine = await startTestEngine()
const { processes, modules, globals, tasks } = engine.wholeState
const OTHER = '东方贸易'

const isOwn = (row: { robotId: string }) => row.robotId === robotId
const processId = processes.find(isOwn)!.id
const taskId = tasks.find((task) => task.robots.some(isOwn))!.id

const totalOf = async (path: string) => (await engine.post<{ total: number }>(path, {})).total

beforeEach(() => engine.enter())

test.each<[path: string, body: object]>([
  ['/api/robot/module/processModuleList', { robotId }],
  ['/api/robot/process/save', { processId, processJson: '[]' }],
  ['/api/robot/process/copy', { processId, type: 'process' }],
  ['/api/robot/module/open', { moduleId: modules.find(isOwn)!.id }],
  ['/api/robot/global/delete', { globalId: globals.find(isOwn)!.id }],
  ['/scheduler/datatable/open', { project_id: robotId }],
  ['/scheduler/executor/run', { project_id: robotId }],
  ['/trigger/task/run', { task_id: taskId }],
])('%s finds nothing of another workspace', async (path, body) => {
  engine.enter(OTHER)
  await expect(engine.post(path, body)).rejects.toThrow('内容不存在')
})

test('each workspace has its own tasks, names and files', async () => {
  const body = new FormData()
  body.append('file', new File(['picture'], 'a.png'))
  const uploaded = await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', body })
  const download = engine.url('/api/resource/file/download', { fileId: (await uploaded.json()).data })

  engine.enter(OTHER)
  expect((await fetch(download)).status).toBe(404)
  expect(await engine.get('/api/robot/triggerTask/robotExe/list')).toEqual([])
  const details = { taskType: 'manual', taskJson: '{}', exceptional: 'stop', robotInfoList: [] }
  await engine.post('/api/robot/triggerTask/insert', { ...details, name: tasks.get(taskId).name })
  expect(await totalOf('/api/robot/triggerTask/page/list')).toBe(1)

  engine.enter()
  expect((await fetch(download)).status).toBe(200)
  expect(await totalOf('/api/robot/triggerTask/page/list')).toBe(5)
})

test('a waiting run stays in the workspace of its task when the user leaves', async () => {
  tasks.change(taskId, { queueEnable: 1 })
  await engine.post('/trigger/task/run', { task_id: taskId })
  await engine.post('/trigger/task/run', { task_id: taskId })
  engine.enter(OTHER)
  expect(await engine.get('/trigger/task/queue/status')).toMatchObject({ current_tasks: [] })
  const ends = () => engine.wholeState.taskRecords.all().map((record) => record.taskExecuteStatus)
  await vi.waitFor(() => expect(ends()).toEqual(['success', 'success']), 10_000)
  expect(await totalOf('/api/robot/task-execute/list')).toBe(0)
  engine.enter()
  expect(await totalOf('/api/robot/task-execute/list')).toBe(2)
})

test('without a session the console asks to sign in, while this machine still answers', async () => {
  await engine.post('/api/rpa-auth/logout', {})
  await expect(totalOf('/api/robot/triggerTask/page/list')).rejects.toThrow('401')
  await expect(engine.post('/api/robot/global/delete', { globalId: 'none' })).rejects.toThrow('401')
  await expect(engine.post('/scheduler/executor/run', { project_id: robotId })).rejects.toThrow('401')
  expect(await engine.get('/scheduler/credential/list')).toEqual([])
})

const offline = await startTestEngine({ isOffline: true })

test('offline use has samples of its own', async () => {
  const robots = await offline.get('/api/robot/triggerTask/robotExe/list')
  expect(robots).toMatchObject([{ robotId: OFFLINE_SAMPLE_ROBOT_ID }])
})
