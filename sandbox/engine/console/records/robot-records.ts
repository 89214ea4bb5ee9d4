import { pageOf } from '../../http/paging'
import type { ConsoleFamily } from '../family'
import { isBetween, robotRecordEntry, sortedBy, stillRunning } from './record-list'

export const robotRecordRequests: ConsoleFamily = ({ post }, { state }) => {
  const { robotRecords } = state

  post('/api/robot/robot-record/list', (args) => {
    const robotId = args.optional('robotId')
    const result = args.optional('result')
    const found = robotRecords.where(
      (record) =>
        record.robotName.includes(args.optional('robotName')) &&
        (!robotId || record.robotId === robotId) &&
        (!result || record.result === result) &&
        isBetween(record.startTime, args.optional('startTime'), args.optional('endTime')),
    )
    const { records, total } = pageOf(sortedBy(['startTime', 'endTime'], found, args), args)
    return { records: records.map((record) => robotRecordEntry(state, record)), total }
  })
  post('/api/robot/robot-record/delete-robot-execute-records', (args) => {
    const ids = args.list('recordIds')
    if (robotRecords.find(({ id, result }) => ids.includes(id) && result === 'robotExecute'))
      throw stillRunning()
    robotRecords.removeWhere(({ id }) => ids.includes(id))
  })
}
