import type { Arguments } from './arguments'

/**
 * Returns one page of a long list, and the number of entries in the whole list. The request contains the
 * number of the page, starting with 1, and the number of entries on a page.
 */
export function selectPage<Entry>(entries: Entry[], args: Arguments): { records: Entry[]; total: number } {
  const size = Number(args.optionalText('pageSize')) || entries.length
  const start = ((Number(args.optionalText('pageNo')) || 1) - 1) * size
  return { records: entries.slice(start, start + size), total: entries.length }
}
