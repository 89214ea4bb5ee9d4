import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import type { RobotRecord } from '../../state/rows/robot-record'
import type { State } from '../../state/state'

/** Newest first, unless the page asks for an order by one of these times. */
export function sortedBy<Key extends string, Entry extends Record<Key, string>>(
  times: Key[],
  records: Entry[],
  args: Arguments,
): Entry[] {
  const key = times.find((name) => name === args.optional('sortBy'))
  const ascending = key ? records.toSorted((one, other) => one[key].localeCompare(other[key])) : records
  return args.optional('sortType') === 'asc' ? ascending : ascending.toReversed()
}

/** An empty limit is none. */
export const isBetween = (time: string, start: string, end: string) => time >= start && (!end || time <= end)

export function robotRecordEntry({ taskRecords }: State, { id, ...record }: Row<RobotRecord>) {
  const taskName = taskRecords.has(record.taskRecordId) ? taskRecords.get(record.taskRecordId).taskName : ''
  return { ...record, recordId: id, executeId: id, taskName }
}

/** A run goes on writing to its record. */
export const stillRunning = () =>
  new Failure(
    t('执行中的记录不能删除，请先取消执行', 'A run that is still going cannot be deleted: cancel it first'),
  )
