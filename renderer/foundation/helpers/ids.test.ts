/*
 * Checks the format and uniqueness of generated ids, and the comparison of two id lists.
 */
import { expect, test } from 'vitest'
import { diffIds, generateUuid } from './ids'

test('generateUuid returns a different version 4 UUID with each call', () => {
  const ids = Array.from({ length: 1000 }, generateUuid)
  // Collects the ids that break the format, so a failure shows them.
  expect(
    ids.filter((id) => !/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(id)),
  ).toEqual([])
  expect(new Set(ids).size).toBe(ids.length)
})

test('diffIds returns the ids that were removed from a list and the ids that were added', () => {
  // 'b' is in both lists, so it appears in neither result.
  expect(diffIds(['a', 'b', 'c'], ['d', 'b', 'e'])).toEqual({ deleteIds: ['a', 'c'], addIds: ['d', 'e'] })
})
