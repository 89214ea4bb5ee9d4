import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import type { TaskRecord } from '../../state/rows/task-record'
import type { ConsoleFamily } from '../family'

const SORT_KEYS = ['taskStartTime', 'taskEndTime'] as const

/** Newest first, unless the page asks for another order. */
function sorted(records: Row<TaskRecord>[], args: Arguments): Row<TaskRecord>[] {
  const key = SORT_KEYS.find((name) => name === args.optional('sortBy'))
  const ascending = key ? records.sort((one, other) => one[key].localeCompare(other[key])) : records
  return args.optional('sortType') === 'asc' ? ascending : ascending.reverse()
}

export const taskRecordRequests: ConsoleFamily = ({ post }, { state: { taskRecords, robotRecords } }) => {
  const robotRecordsOf = (taskRecordId: string) =>
    robotRecords
      .where((record) => record.taskRecordId === taskRecordId)
      .map(({ id, ...record }) => ({ ...record, recordId: id, executeId: id }))

  post('/api/robot/task-execute/list', (args) => {
    const name = args.optional('taskName')
    const type = args.optional('taskType')
    const status = args.optional('status')
    const start = args.optional('startDate')
    const end = args.optional('endDate')
    const found = taskRecords.where(
      (record) =>
        record.taskName.includes(name) &&
        (!type || record.taskType === type) &&
        (!status || record.taskExecuteStatus === status) &&
        (!start || record.taskStartTime >= start) &&
        (!end || record.taskStartTime <= end),
    )
    const { records, total } = pageOf(sorted(found, args), args)
    return {
      records: records.map(({ id, ...record }) => ({
        ...record,
        taskExecuteId: id,
        robotExecuteRecordList: robotRecordsOf(id),
      })),
      total,
    }
  })
}
