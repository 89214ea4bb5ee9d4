/*
 * Checks what deleting run records removes and when it's refused. Both tests talk to one engine,
 * which is started once when the module loads. The first uses up a record that the engine already
 * has, and the second creates its own robot and task, so it filters by that robot's id.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { node } from '../../samples/flow-builder'
import { publishDraft } from '../../state/robot-versions'
import { startTestEngine } from '../../test-engine'
import { storeRobot } from '../../test-robots'

const engine = await startTestEngine()

interface Run {
  executeId: string
  taskRecordId: string
  videoLocalPath: string
}

const getRunRecords = async (query: object) =>
  (await engine.post<{ records: Run[] }>('/api/robot/robot-record/list', query)).records
const deleteRun = (id: string) =>
  engine.post('/api/robot/robot-record/delete-robot-execute-records', { recordIds: [id] })

test('if the user deletes a run record, the video of the run is deleted too', async () => {
  const { executeId, videoLocalPath } = (await getRunRecords({ robotName: '示例' }))[0]!
  const videoPaths = [videoLocalPath, `${videoLocalPath}.gone`, engine.workFolder]
  // Of the video, a path with an added suffix and the work folder, only the video is reported.
  // This also proves that the file existed before the deletion.
  expect(await engine.post('/scheduler/video/play', { videoPaths })).toEqual({ exist: [videoLocalPath] })
  await deleteRun(executeId)
  expect(existsSync(videoLocalPath)).toBe(false)
})

test('a run record can only be deleted after the run has ended', async () => {
  // A wait of 600 seconds keeps the run in progress until the test stops it.
  const { robotId } = await storeRobot(engine, '等候', [node('Common.wait', { seconds: 600 })])
  publishDraft(engine.wholeState, robotId)
  const task = {
    name: '久等',
    taskType: 'manual',
    taskJson: '{}',
    exceptional: 'stop',
    robotInfoList: [{ robotId, checked: true }],
  }
  await engine.post('/api/robot/triggerTask/insert', task)
  // The task id is read from the last row of the table, which is the task just inserted.
  await engine.post('/trigger/task/run', { task_id: engine.wholeState.tasks.all().at(-1)?.id })

  // The empty `endTime` sets no upper limit. The two queries after it must find nothing, one
  // because of the result and one because of the period.
  const runningRecords = await getRunRecords({
    robotId,
    result: 'robotExecute',
    startTime: '2020-01-01 00:00:00',
    endTime: '',
  })
  expect(runningRecords).toMatchObject([{ taskName: '久等', robotVersion: '1' }])
  expect(await getRunRecords({ robotId, result: 'robotFail' })).toEqual([])
  expect(await getRunRecords({ endTime: '2020-01-01 23:59:59' })).toEqual([])

  const deleteTaskRun = () =>
    engine.post('/api/robot/task-execute/batch-delete', {
      taskExecuteIdList: [runningRecords[0]!.taskRecordId],
    })
  // Both ways of deleting are refused during the run. After the stop, deleting the task's record
  // must remove the robot's record too.
  await expect(deleteRun(runningRecords[0]!.executeId)).rejects.toThrow('不能删除')
  await expect(deleteTaskRun()).rejects.toThrow('不能删除')
  await engine.post('/scheduler/executor/stop', { project_id: robotId })
  await deleteTaskRun()
  expect(await getRunRecords({ robotId })).toEqual([])
})
