import { contains } from '../../base/contains'
import { pageOf } from '../../http/paging'
import type { ConsoleFamily } from '../family'
import { isBetween, robotRecordEntry, sortedBy, stillRunning } from './record-list'

export const robotRecordRequests: ConsoleFamily = ({ post }, { state }) => {
  const { robotRecords } = state

  post('/api/robot/robot-record/list', (args) => {
    const found = robotRecords.where(
      (record) =>
        contains(record.robotName, args.optional('robotName')) &&
        args.admits('robotId', record.robotId) &&
        args.admits('result', record.result) &&
        isBetween(record.startTime, args.optional('startTime'), args.optional('endTime')),
    )
    const { records, total } = pageOf(sortedBy(['startTime', 'endTime'], found, args), args)
    return { records: records.map((record) => robotRecordEntry(state, record)), total }
  })
  post('/api/robot/robot-record/delete-robot-execute-records', (args) => {
    const ids = args.list('recordIds')
    if (robotRecords.find(({ id, result }) => ids.includes(id) && result === 'robotExecute')) {
      throw stillRunning()
    }
    robotRecords.removeWhere(({ id }) => ids.includes(id))
  })
}
