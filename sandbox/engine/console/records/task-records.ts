/*
 * Lists the runs of tasks, each with the records of the robots that it ran, and deletes them on
 * request. Filtering and sorting come before paging, so robot records are collected only for the
 * selected page.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { selectPage } from '../../http/select-page'
import type { ConsoleRequestGroup } from '../console-request-group'
import { isInPeriod, describeRobotRecord, sortRecords, createRunInProgressError } from './record-list'

export const taskRecordRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { taskRecords, robotRecords } = state

  post('/api/robot/task-execute/list', (args) => {
    const found = taskRecords.where(
      (record) =>
        matchesSearchText(record.taskName, args.optionalText('taskName')) &&
        args.matchesFilter('taskType', record.taskType) &&
        args.matchesFilter('status', record.taskExecuteStatus) &&
        isInPeriod(record.taskStartTime, args.optionalText('startDate'), args.optionalText('endDate')),
    )
    const { records, total } = selectPage(sortRecords(['taskStartTime', 'taskEndTime'], found, args), args)
    // A task run without robot records gets an empty list.
    return {
      records: records.map(({ id, ...record }) => ({
        ...record,
        taskExecuteId: id,
        robotExecuteRecordList: robotRecords
          .where(({ taskRecordId }) => taskRecordId === id)
          .map((run) => describeRobotRecord(state, run)),
      })),
      total,
    }
  })
  post('/api/robot/task-execute/batch-delete', (args) => {
    const ids = args.list('taskExecuteIdList')
    // Here the status of the task run counts, not the results of its robots. One executing run
    // keeps all requested records.
    if (
      taskRecords.find(({ id, taskExecuteStatus }) => ids.includes(id) && taskExecuteStatus === 'executing')
    ) {
      throw createRunInProgressError()
    }
    // The robots' records have to disappear along with the task run, as `records.test.ts` expects.
    taskRecords.removeWhere(({ id }) => ids.includes(id))
  })
}
