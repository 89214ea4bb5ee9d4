/**
 * An entry of the palette: a kind of action, or a group of them. Only contains the fields that the functions
 * in this file need.
 */
interface AtomNode<Node> {
  key: string
  uniqueId?: string
  atomics?: Node[]
}

/**
 * Returns all entries of the palette as a flat list, each group before its own entries. `parentKey` is the
 * key of the group that contains the entry.
 */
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

/** Returns the ids of all groups in the palette that aren't empty, so that these groups can be expanded. */
export function collectParentUniqueIds<Node extends AtomNode<Node>>(tree: readonly Node[]): string[] {
  return tree.flatMap(({ uniqueId, atomics }) =>
    atomics?.length
      ? [...(uniqueId === undefined ? [] : [uniqueId]), ...collectParentUniqueIds(atomics)]
      : [],
  )
}
