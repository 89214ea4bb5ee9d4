import type { Arguments } from './arguments'

/** The page that a list asks for, counted from 1, and how many rows there are in all. */
export function pageOf<Entry>(entries: Entry[], args: Arguments): { records: Entry[]; total: number } {
  const size = Number(args.optional('pageSize')) || entries.length
  const start = ((Number(args.optional('pageNo')) || 1) - 1) * size
  return { records: entries.slice(start, start + size), total: entries.length }
}
