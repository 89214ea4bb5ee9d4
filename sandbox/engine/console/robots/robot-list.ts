import { matchesSearchText } from '../../base/matches-search-text'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import type { Robot } from '../../state/rows/robot'

/**
 * Returns one page of the robots whose name contains the search text. Robots that were changed last come
 * first, unless the request asks for the opposite order.
 */
export function getRobotPage<Entry>(
  robots: Row<Robot>[],
  args: Arguments,
  entryOf: (robot: Row<Robot>) => Entry,
) {
  const matching = robots
    .filter(({ name }) => matchesSearchText(name, args.optionalText('name')))
    .sort((a, b) => a.updateTime.localeCompare(b.updateTime))
  const { records, total } = selectPage(
    args.optionalText('sortType') === 'asc' ? matching : matching.reverse(),
    args,
  )
  return { records: records.map(entryOf), total }
}
