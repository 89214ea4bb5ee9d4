import { contains } from '../../base/contains'
import { pageOf } from '../../http/paging'
import type { ConsoleFamily } from '../family'
import { isBetween, robotRecordEntry, sortedBy, stillRunning } from './record-list'

export const taskRecordRequests: ConsoleFamily = ({ post }, { state }) => {
  const { taskRecords, robotRecords } = state

  post('/api/robot/task-execute/list', (args) => {
    const found = taskRecords.where(
      (record) =>
        contains(record.taskName, args.optional('taskName')) &&
        args.admits('taskType', record.taskType) &&
        args.admits('status', record.taskExecuteStatus) &&
        isBetween(record.taskStartTime, args.optional('startDate'), args.optional('endDate')),
    )
    const { records, total } = pageOf(sortedBy(['taskStartTime', 'taskEndTime'], found, args), args)
    return {
      records: records.map(({ id, ...record }) => ({
        ...record,
        taskExecuteId: id,
        robotExecuteRecordList: robotRecords
          .where(({ taskRecordId }) => taskRecordId === id)
          .map((run) => robotRecordEntry(state, run)),
      })),
      total,
    }
  })
  post('/api/robot/task-execute/batch-delete', (args) => {
    const ids = args.list('taskExecuteIdList')
    if (
      taskRecords.find(({ id, taskExecuteStatus }) => ids.includes(id) && taskExecuteStatus === 'executing')
    ) {
      throw stillRunning()
    }
    taskRecords.removeWhere(({ id }) => ids.includes(id))
  })
}
