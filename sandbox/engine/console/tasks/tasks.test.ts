import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { publishDraft } from '../../state/robot-versions'
import { startTestEngine } from '../../test-engine'
import { storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const request = (name: string) => `/api/robot/triggerTask/${name}`

interface List {
  records: { taskId: string; name: string; taskType: string; robotNames: string; enable: number }[]
  total: number
}

const list = (query: object) => engine.post<List>(request('page/list'), { name: '', taskType: '', ...query })

test('a scheduled task can be created, found, changed, disabled and deleted', async () => {
  const [robot] = await engine.get<object[]>(request('robotExe/list'), { name: '订单' })
  const task = {
    taskId: '',
    name: '邮件触发汇总',
    robotInfoList: [{ ...robot, checked: true }],
    taskJson: JSON.stringify({ mail_flag: '163', user_authorization: 'opensesame' }),
    taskType: 'mail',
    exceptional: 'jump',
    enable: 1,
    timeout: 30,
    queueEnable: 1,
    notedBy: 'a later client',
  }
  await engine.post(request('insert'), task)
  await expect(engine.post(request('insert'), task)).rejects.toThrow(task.name)
  expect(await engine.get(request('isNameCopy'), { name: task.name })).toBe(true)

  const { records } = await list({ taskType: 'mail' })
  expect(records).toMatchObject([{ name: task.name, robotNames: '订单汇总', taskJson: task.taskJson }])
  const { taskId } = records[0]!
  const { robotInfoList, ...stored } = { ...task, taskId }
  expect(await engine.get(request('get'), { taskId })).toMatchObject({
    ...stored,
    robotInfoVoList: [{ robotId: expect.any(String), robotName: '订单汇总', haveParam: false }],
  })

  await engine.post(request('update'), { ...stored, robotInfoList, taskType: 'manual', taskJson: '{}' })
  await engine.get(request('enable'), { taskId, enable: '0' })
  expect((await list({ name: '邮件' })).records).toMatchObject([{ taskId, taskType: 'manual', enable: 0 }])
  await engine.get(request('delete'), { taskId })
  await expect(engine.get(request('get'), { taskId })).rejects.toThrow('不存在')
})

test('the list of scheduled tasks is divided into pages and ends with the oldest task', async () => {
  const completeList = await list({})
  const pages = [await list({ pageNo: 1, pageSize: 3 }), await list({ pageNo: 2, pageSize: 3 })]
  expect(pages.flatMap(({ records }) => records)).toEqual(completeList.records)
  expect(pages.map(({ records, total }) => [records.length, total])).toEqual([
    [3, 5],
    [2, 5],
  ])
  expect(completeList.records.at(-1)?.name).toBe('手动核对订单')
})

test('the file of a scheduled task does not contain the mail password as readable text', async () => {
  const taskJson = JSON.stringify({ user_authorization: 'opensesame' })
  const details = { taskType: 'mail', exceptional: 'stop', robotInfoList: [], taskJson }
  await engine.post(request('insert'), { name: '邮箱', ...details })
  const folder = join(engine.workFolder, 'sandbox-engine/tasks')
  const fileContents = readdirSync(folder).map((file) => readFileSync(join(folder, file), 'utf8'))
  expect(fileContents.join()).toContain('邮箱')
  expect(fileContents.join()).not.toContain('opensesame')
})

test('the list of robots for scheduled tasks contains only published robots', async () => {
  const robot = await storeRobot(engine, '新应用')
  const getRobotsForTasks = () => engine.get(request('robotExe/list'), { name: '新应用' })
  expect(await getRobotsForTasks()).toEqual([])
  publishDraft(engine.wholeState, robot.robotId)
  await robot.addParameter('word')
  expect(await getRobotsForTasks()).toMatchObject([{ robotVersion: '1', haveParam: false }])
  publishDraft(engine.wholeState, robot.robotId)
  expect(await getRobotsForTasks()).toMatchObject([{ robotVersion: '2', haveParam: true }])
})

test('a mail account can be saved and deleted, and its password is stored encrypted', async () => {
  const login = { emailAccount: 'a@qq.com', authorizationCode: 'opensesame' }
  const account = {
    resourceId: 'a',
    emailService: 'qqEmail',
    emailProtocol: 'IMAP',
    enableSSL: true,
    ...login,
  }
  const accounts = () => engine.get('/api/robot/taskMail/page/list', { pageNo: '1', pageSize: '5' })
  await engine.post('/api/robot/taskMail/save', { ...account, emailAccount: 'b@qq.com' })
  await engine.post('/api/robot/taskMail/save', account)
  expect(await accounts()).toMatchObject({ records: [account], total: 1 })
  expect(JSON.stringify(engine.wholeState.mailAccounts.all())).not.toContain('opensesame')
  await engine.post('/api/robot/taskMail/delete', { resourceId: 'a' })
  expect(await accounts()).toMatchObject({ total: 0 })
})
