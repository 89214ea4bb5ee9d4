import { expect, test } from 'vitest'
import { diffIds, generateUuid } from './ids'

test('identifiers have the form of a version 4 UUID and differ', () => {
  const ids = Array.from({ length: 1000 }, generateUuid)
  expect(
    ids.filter((id) => !/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(id)),
  ).toEqual([])
  expect(new Set(ids).size).toBe(ids.length)
})

test('a change of ids is told as what went and what came', () => {
  expect(diffIds(['a', 'b', 'c'], ['d', 'b', 'e'])).toEqual({ deleteIds: ['a', 'c'], addIds: ['d', 'e'] })
})
