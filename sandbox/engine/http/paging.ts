import type { Arguments } from './arguments'

/**
 * Returns one page of a long list, and the number of entries in the whole list. The request contains the page
 * number, starting with 1, and the page size.
 */
export function pageOf<Entry>(entries: Entry[], args: Arguments): { records: Entry[]; total: number } {
  const size = Number(args.optional('pageSize')) || entries.length
  const start = ((Number(args.optional('pageNo')) || 1) - 1) * size
  return { records: entries.slice(start, start + size), total: entries.length }
}
