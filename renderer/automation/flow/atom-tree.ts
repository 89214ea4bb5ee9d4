/** An atom or a group of atoms in the palette, with the fields that the functions in this file need. */
interface AtomNode<Node> {
  key: string
  uniqueId?: string
  atomics?: Node[]
}

/**
 * Returns all atoms and groups of a tree as a flat list, each before its descendants. `parentKey` is the key
 * of the group that contains the atom.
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

/** Returns the ids of all groups that aren't empty, so that these groups can be expanded. */
export function collectParentUniqueIds<Node extends AtomNode<Node>>(tree: readonly Node[]): string[] {
  return tree.flatMap(({ uniqueId, atomics }) =>
    atomics?.length
      ? [...(uniqueId === undefined ? [] : [uniqueId]), ...collectParentUniqueIds(atomics)]
      : [],
  )
}
