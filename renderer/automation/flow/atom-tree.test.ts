/*
 * Checks the order and the parent keys of the flattened palette, and which groups count as
 * expandable.
 */
import { expect, test } from 'vitest'
import { collectParentUniqueIds, flattenAtoms } from './atom-tree'

interface Node {
  key: string
  uniqueId?: string
  atomics?: Node[]
}

/**
 * "empty" has a list without entries, which makes it a group, but not one to expand.
 */
const tree: Node[] = [
  {
    key: 'web',
    uniqueId: '1',
    atomics: [
      { key: 'open', uniqueId: '2' },
      { key: 'tables', uniqueId: '3', atomics: [{ key: 'read', uniqueId: '4' }] },
    ],
  },
  { key: 'empty', uniqueId: '5', atomics: [] },
  { key: 'wait', uniqueId: '6' },
]

test('flattenAtoms returns a flat list in which each group of actions comes before its entries', () => {
  const list = (includeGroups?: boolean) =>
    flattenAtoms(tree, includeGroups).map(({ key, parentKey }) => `${parentKey}/${key}`)
  expect(list()).toEqual(['/web', 'web/open', 'web/tables', 'tables/read', '/empty', '/wait'])
  // Without groups, "empty" disappears as well, and the entries still name the group that was left
  // out.
  expect(list(false)).toEqual(['web/open', 'tables/read', '/wait'])
  expect(flattenAtoms(undefined)).toEqual([])
})

test('collectParentUniqueIds returns the ids of all groups that contain entries', () => {
  expect(collectParentUniqueIds(tree)).toEqual(['1', '3'])
  // A group without an id adds nothing itself, but the groups inside it are still found.
  expect(collectParentUniqueIds<Node>([{ key: 'without id', atomics: tree }])).toEqual(['1', '3'])
})
