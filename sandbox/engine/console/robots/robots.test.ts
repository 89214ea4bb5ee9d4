import { readFileSync } from 'node:fs'
import { describe, expect, test } from 'vitest'
import { loadRobotToRun } from '../../local/runs/load-robot-to-run'
import { getDraftSnapshot } from '../../state/robot-snapshot'
import { getRobotVersion } from '../../state/robot-versions'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const state = engine.wholeState
const get = <Data>(path: string, query: Record<string, string>) =>
  engine.get<Data>(`/api/robot/${path}`, query)
const post = <Data>(path: string, body: object) => engine.post<Data>(`/api/robot/${path}`, body)

async function create(name: string) {
  const { robotId } = await post<{ robotId: string }>('robot-design/create', { name })
  const processId = state.processes.find((process) => process.robotId === robotId)?.id ?? ''
  const save = (flow: unknown[]) => post('process/save', { processId, processJson: JSON.stringify(flow) })
  const publish = (version: number, fields: object = {}) =>
    post('robot-version/publish', { robotId, name, version, ...fields })
  return { robotId, processId, save, publish }
}

const getRecords = async (path: string, query: object) =>
  (await post<{ records: { robotId: string }[] }>(path, query)).records
const inDesigner = (name: string, dataSource = 'create') =>
  getRecords('robot-design/design-list', { name, dataSource })
const inExecutor = (name: string) => getRecords('robot-execute/execute-list', { name })

describe('robots in the designer', () => {
  test('a robot cannot be created, renamed, copied or published with a blank or existing name', async () => {
    const proposed = await post<string>('robot-design/create-name', {})
    await create(proposed)
    expect(await post('robot-design/create-name', {})).not.toBe(proposed)
    const { robotId, publish } = await create('Named')
    for (const name of [proposed, '  ']) {
      await expect(create(name)).rejects.toThrow('400')
      await expect(get('robot-design/design-name-dup', { robotId, newName: name })).rejects.toThrow('400')
      await expect(get('robot-design/rename', { robotId, newName: name })).rejects.toThrow('400')
      await expect(get('robot-design/copy-design-robot', { robotId, robotName: name })).rejects.toThrow('400')
      await expect(publish(1, { name })).rejects.toThrow('400')
    }
    await get('robot-design/design-name-dup', { robotId, newName: 'Named' })
    expect(await inDesigner('named')).toMatchObject([{ robotName: 'Named', latestVersion: 0 }])
  })

  test('the flows of a copied robot call the sub-flows of the copy, not of the original', async () => {
    const { robotId, save } = await create('Original')
    const { processId } = await post<{ processId: string }>('process/create', { robotId, processName: 'Sub' })
    await post('param/add', { robotId, processId, varName: 'month' })
    await save([{ calls: processId, amount: 1200 }])
    await get('robot-design/copy-design-robot', { robotId, robotName: 'Twin' })
    await post('robot-design/delete-robot', { robotId, taskIds: '' })

    const [copy] = await inDesigner('Twin')
    const { processes, parameters } = getDraftSnapshot(state, copy?.robotId ?? '')
    const [main, sub] = processes
    expect(sub?.id).not.toBe(processId)
    expect(JSON.parse(main?.json ?? '')).toEqual([{ calls: sub?.id, amount: 1200 }])
    expect(parameters).toMatchObject([{ varName: 'month', resourceId: sub?.id }])
  })

  test('a robot can only be deleted if the request lists all scheduled tasks of the robot', async () => {
    const { robotId, publish } = await create('Scheduled')
    const getDeletionWarning = () =>
      get<{ taskReferInfoList: { taskId: string }[] }>('robot-design/delete-robot-res', { robotId })
    expect(await getDeletionWarning()).toMatchObject({ situation: 1 })
    await publish(1)
    expect(await getDeletionWarning()).toMatchObject({ situation: 2 })
    const task = { taskType: 'manual', taskJson: '{}', exceptional: 'stop' }
    const otherRobot = { robotId: (await create('Other')).robotId, robotName: 'Other' }
    await post('triggerTask/insert', { ...task, name: 'Alone', robotInfoList: [{ robotId, checked: true }] })
    await post('triggerTask/insert', {
      ...task,
      name: 'Both',
      robotInfoList: [
        { ...otherRobot, checked: true },
        { robotId, checked: true },
      ],
    })
    await get('robot-design/rename', { robotId, newName: 'Renamed' })

    const info = await getDeletionWarning()
    expect(info).toMatchObject({
      situation: 3,
      taskReferInfoList: [{ highIndex: [0] }, { robotNames: ['Other', 'Renamed'], highIndex: [1] }],
    })
    const [alone = '', both = ''] = info.taskReferInfoList.map(({ taskId }) => taskId)
    await expect(post('robot-design/delete-robot', { robotId, taskIds: alone })).rejects.toThrow('400')
    await post('robot-design/delete-robot', { robotId, taskIds: `${alone},${both}` })
    expect(state.tasks.has(alone)).toBe(false)
    expect(state.tasks.get(both).robots).toMatchObject([otherRobot])
  })
})

describe('published versions', () => {
  test('scheduled tasks run the enabled version of a robot, even if the draft was changed', async () => {
    const { robotId, save, publish } = await create('Versions')
    const flowRunBy = (mode: 'EXECUTOR' | 'CRONTAB' | 'PROJECT_LIST') =>
      loadRobotToRun(state, robotId, mode).snapshot.processes[0]?.json
    expect(await inExecutor('Versions')).toEqual([])
    await save([1])
    await publish(1, { introduction: 'First' })
    await save([2])
    expect(await post('robot-version/latest-info', { robotId })).toMatchObject({
      version: 2,
      introduction: 'First',
    })
    await publish(2, { enableLastVersion: false })
    await expect(publish(2)).rejects.toThrow('400')
    expect(await inDesigner('Versions')).toMatchObject([
      { publishStatus: 'published', version: 1, latestVersion: 2 },
    ])

    await save([3])
    expect(await inDesigner('Versions')).toMatchObject([{ publishStatus: 'editing' }])
    expect([flowRunBy('EXECUTOR'), flowRunBy('CRONTAB'), flowRunBy('PROJECT_LIST')]).toEqual([
      '[1]',
      '[1]',
      '[3]',
    ])
    await post('robot-version/enable-version', { robotId, version: 2 })
    expect(flowRunBy('EXECUTOR')).toBe('[2]')
    expect(await get('robot-version/list4Design', { robotId })).toMatchObject([
      { versionNum: 0 },
      { versionNum: 2, online: 'enable' },
      { versionNum: 1, online: 'disable' },
    ])
  })

  test('if the user restores a published version, the draft gets the content of this version', async () => {
    const { robotId, save, publish } = await create('Restored')
    const { workspaceId } = state.robots.get(robotId)
    const imageId = state.uploads.add({ workspaceId, name: 'button.png', mimeType: 'image/png' }).id
    const groupId = state.groups.add({ robotId, elementType: 'common', name: 'Page' }).id
    const defaults = { icon: '', commonSubType: '', parentImageId: '', elementData: '{}' }
    state.elements.add({ ...defaults, groupId, imageId, name: 'Button' })
    await publish(1)

    state.groups.remove(groupId)
    await post('process/create', { robotId, processName: 'Later' })
    await save(['later'])
    await post('robot-version/recover-version', { robotId, version: 1 })
    expect(getDraftSnapshot(state, robotId)).toEqual(getRobotVersion(state, robotId).snapshot)
    expect(state.uploads.has(imageId)).toBe(true)
    expect(await get('robot-version/list4Design', { robotId })).toMatchObject([{ versionNum: 1 }])
  })

  test('parameter values that the user has changed for a robot are kept when a new version is published', async () => {
    const { robotId, processId, publish } = await create('Values')
    const scope = { robotId, processId }
    await post('param/add', { ...scope, varName: 'city', varValue: 'Hefei' })
    const id = await post('param/add', { ...scope, varName: 'year', varValue: '2025' })
    await publish(1)
    const paramList = [
      { varName: 'city', varValue: 'Wuhan' },
      { varName: 'year', varValue: '2025' },
    ]
    await post('param/saveUserParam', { robotId, mode: 'EXECUTOR', paramList })
    await post('param/update', { ...scope, id, varName: 'year', varValue: '2026' })
    await publish(2, { enableLastVersion: true })

    expect(loadRobotToRun(state, robotId, 'EXECUTOR').values).toEqual({ city: 'Wuhan', year: '2026' })
    expect(await post('param/all', { robotId, mode: 'EXECUTOR' })).toMatchObject([{ varValue: 'Wuhan' }, {}])
    expect(await post('param/all', { robotId, mode: 'CRONTAB' })).toMatchObject([{ varValue: 'Hefei' }, {}])
  })

  test('the request to publish a robot to a local file returns the path of this file', async () => {
    const { robotId, save } = await create('Local')
    await save([1])
    const { path } = await post<{ path: string }>('robot-design/publish-local', { robotId })
    expect(JSON.parse(readFileSync(path, 'utf8'))).toMatchObject({
      name: 'Local',
      processes: [{ json: '[1]' }],
    })
    expect(await inExecutor('Local')).toMatchObject([{ version: 1 }])
  })
})

test('the statistics of a robot version count only the runs until the end of the requested day', async () => {
  const { robotId } = await create('Counted')
  const { workspaceId } = state.robots.get(robotId)
  const run = {
    workspaceId,
    robotId,
    robotName: '',
    taskRecordId: '',
    endTime: '',
    executeTime: 0,
    dataTablePath: '',
  }
  for (const [robotVersion, startTime, result] of [
    ['1', '2026-03-01 08:00:00', 'robotSuccess'],
    ['1', '2026-03-02 23:59:59', 'robotFail'],
    ['1', '2026-03-03 00:00:00', 'robotSuccess'],
    ['2', '2026-03-01 09:00:00', 'robotCancel'],
  ] as const) {
    state.robotRecords.add({ ...run, mode: 'EXECUTOR', robotVersion, startTime, result })
  }
  expect(
    await post('robot-record/detail/overview', { robotId, version: 1, deadline: '2026-03-02' }),
  ).toMatchObject([
    { field: 'executeTotal', num: 2 },
    { field: 'executeSuccess', num: 1, percent: '50%' },
    { field: 'executeFail', num: 1 },
    { field: 'executeAbort', num: 0, percent: '0%' },
  ])
})
