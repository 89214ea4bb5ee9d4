/** What the helpers read of an atom, or of a group of atoms in the palette. */
interface AtomNode<Node> {
  key: string
  uniqueId?: string
  atomics?: Node[]
}

/** All nodes of an atom tree, each before its descendants, with the key of the group that it stands in. */
export function flattenAtoms<Node extends AtomNode<Node>>(
  tree: readonly Node[] | null | undefined,
  includeGroups = true,
  parentKey = '',
): (Node & { parentKey: string })[] {
  if (!Array.isArray(tree)) return []
  return tree.flatMap((node: Node) => [
    ...(includeGroups || !node.atomics ? [{ ...node, parentKey }] : []),
    ...flattenAtoms(node.atomics, includeGroups, node.key),
  ])
}

/** The ids of the groups that hold something, to expand them. */
export function collectParentUniqueIds<Node extends AtomNode<Node>>(tree: readonly Node[]): string[] {
  return tree.flatMap(({ uniqueId, atomics }) =>
    atomics?.length
      ? [...(uniqueId === undefined ? [] : [uniqueId]), ...collectParentUniqueIds(atomics)]
      : [],
  )
}
