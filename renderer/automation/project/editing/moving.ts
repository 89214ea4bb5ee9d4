import { useFlowStore } from '../document/flow-store'
import { useProjectDocStore } from '../document/project-doc-store'

/** Moves a node with its block in front of the row at a position; the list's length stands for its end. */
export function moveAtom(id: string, before: number): void {
  const flow = useFlowStore()
  const { nodes } = flow
  const index = flow.indexOfNode(id)
  const [first, last] = flow.tree.blockAt(index)
  if (index < 0 || (before >= first && before <= last + 1)) return

  const block = nodes.slice(first, last + 1)
  const others = nodes.toSpliced(first, block.length)
  const position = before > last ? before - block.length : before
  useProjectDocStore().setNodes([...others.slice(0, position), ...block, ...others.slice(position)])
  flow.reveal(id)
  flow.activate(id)
}
