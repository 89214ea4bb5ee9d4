import { matchesSearchText } from '../../base/matches-search-text'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import type { Robot } from '../../state/rows/robot'

/**
 * Filters a list of robots by the search text of the request, and returns one page of the result. The robot
 * that was changed last comes first, unless the request asks for the opposite order.
 */
export function searchAndSortRobots<Entry>(
  robots: Row<Robot>[],
  args: Arguments,
  toEntry: (robot: Row<Robot>) => Entry,
): { records: Entry[]; total: number } {
  const matching = robots
    .filter(({ name }) => matchesSearchText(name, args.optionalText('name')))
    .sort((a, b) => a.updateTime.localeCompare(b.updateTime))
  const { records, total } = selectPage(
    args.optionalText('sortType') === 'asc' ? matching : matching.reverse(),
    args,
  )
  return { records: records.map(toEntry), total }
}
