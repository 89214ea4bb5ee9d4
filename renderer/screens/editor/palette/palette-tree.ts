import type { PaletteNode } from '@/api/console/atoms'

/**
 * An entry of the atom palette. The same atom can be in its group and among the favourites, but each of the
 * two entries has its own `uniqueId`.
 */
export interface TreeNode extends Omit<PaletteNode, 'atomics'> {
  uniqueId: string
  atomics?: TreeNode[]
}

export function assignUniqueIds(nodes: readonly PaletteNode[], parentId?: string): TreeNode[] {
  return nodes.map(({ atomics, ...node }) => {
    const uniqueId = parentId === undefined ? node.key : `${parentId}/${node.key}`
    return { ...node, uniqueId, atomics: atomics && assignUniqueIds(atomics, uniqueId) }
  })
}

/**
 * Returns the atoms whose title contains the text, and the ids of the groups to expand. A group whose own
 * title contains the text keeps all its atoms, but is not expanded.
 */
export function filterAtomTree(nodes: readonly TreeNode[], text: string) {
  const sought = text.toLowerCase()
  const expandedKeys: string[] = []
  const filter = (level: readonly TreeNode[]): TreeNode[] =>
    level.flatMap((node) => {
      const atomics = filter(node.atomics ?? [])
      if (atomics.length === 0) return node.title.toLowerCase().includes(sought) ? [node] : []
      expandedKeys.push(node.uniqueId)
      return [{ ...node, atomics }]
    })
  return { tree: filter(nodes), expandedKeys }
}

interface TreeLine {
  node: TreeNode
  level: number
  isOpen: boolean
}

export function getVisibleLines(
  nodes: readonly TreeNode[],
  expandedKeys: readonly string[],
  level = 1,
): TreeLine[] {
  return nodes.flatMap((node) => {
    const isOpen = expandedKeys.includes(node.uniqueId)
    return [
      { node, level, isOpen },
      ...(isOpen ? getVisibleLines(node.atomics ?? [], expandedKeys, level + 1) : []),
    ]
  })
}
