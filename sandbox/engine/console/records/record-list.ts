import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import type { RobotRecord } from '../../state/rows/robot-record'
import type { State } from '../../state/state'

/**
 * Sorts run records by the field that `sortBy` names, such as the start time, if it's one of `timeFields`.
 * Otherwise, sorts them by age. The newest record comes first, unless `sortType` is "asc".
 */
export function sortRecords<Key extends string, Entry extends Record<Key, string>>(
  timeFields: Key[],
  records: Entry[],
  args: Arguments,
): Entry[] {
  const key = timeFields.find((name) => name === args.optionalText('sortBy'))
  const ascending = key ? records.toSorted((a, b) => a[key].localeCompare(b[key])) : records
  return args.optionalText('sortType') === 'asc' ? ascending : ascending.toReversed()
}

/** Whether a time is between `start` and `end`. If one of them is empty, there is no limit on this side. */
export const isInPeriod = (time: string, start: string, end: string): boolean =>
  time >= start && (!end || time <= end)

export function describeRobotRecord({ taskRecords }: State, { id, ...record }: Row<RobotRecord>) {
  const taskName = taskRecords.has(record.taskRecordId) ? taskRecords.get(record.taskRecordId).taskName : ''
  return { ...record, recordId: id, executeId: id, taskName }
}

/**
 * Returns an error which says that the record of a running robot can't be deleted. The robot is still writing
 * to its record.
 */
export const createRunInProgressError = (): Failure =>
  new Failure(
    t('执行中的记录不能删除，请先取消执行', 'A run that is still going cannot be deleted: cancel it first'),
  )
