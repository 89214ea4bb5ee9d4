import type { PaletteNode } from '@/api/console/atoms'

/**
 * An entry of the palette, in which the user finds all kinds of actions. A favourite action has two entries:
 * one in its group and one among the favourites. So each entry has its own `uniqueId`.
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
 * Returns the entries whose title contains the text, and the ids of the groups to expand. If only the title
 * of a group contains the text, the group stays complete and isn't expanded.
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
