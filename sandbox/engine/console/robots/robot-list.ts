import { contains } from '../../base/contains'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import type { Robot } from '../../state/rows/robot'

/** The robots whose name holds the search text, the last changed first unless the list asks otherwise. */
export function robotPage<Entry>(
  robots: Row<Robot>[],
  args: Arguments,
  entryOf: (robot: Row<Robot>) => Entry,
) {
  const found = robots
    .filter(({ name }) => contains(name, args.optional('name')))
    .sort((one, other) => one.updateTime.localeCompare(other.updateTime))
  const { records, total } = pageOf(args.optional('sortType') === 'asc' ? found : found.reverse(), args)
  return { records: records.map(entryOf), total }
}
