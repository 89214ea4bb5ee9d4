/*
 * Lists the run records of robots and deletes them on request. A list request filters first, then
 * sorts, then selects the page, and looks up task names only for the records on that page.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { selectPage } from '../../http/select-page'
import type { ConsoleRequestGroup } from '../console-request-group'
import { isInPeriod, describeRobotRecord, sortRecords, createRunInProgressError } from './record-list'

export const robotRecordRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { robotRecords } = state

  post('/api/robot/robot-record/list', (args) => {
    const found = robotRecords.where(
      (record) =>
        matchesSearchText(record.robotName, args.optionalText('robotName')) &&
        args.matchesFilter('robotId', record.robotId) &&
        args.matchesFilter('result', record.result) &&
        isInPeriod(record.startTime, args.optionalText('startTime'), args.optionalText('endTime')),
    )
    const { records, total } = selectPage(sortRecords(['startTime', 'endTime'], found, args), args)
    return { records: records.map((record) => describeRobotRecord(state, record)), total }
  })
  post('/api/robot/robot-record/delete-robot-execute-records', (args) => {
    const ids = args.list('recordIds')
    // One running record refuses the whole request. This check must come before the removal, or
    // the finished records would be gone despite the error. Ids that match no record are ignored.
    if (robotRecords.find(({ id, result }) => ids.includes(id) && result === 'robotExecute')) {
      throw createRunInProgressError()
    }
    robotRecords.removeWhere(({ id }) => ids.includes(id))
  })
}
