import { useFlowStore } from '../document/flow-store'
import { useProjectDocStore } from '../document/project-doc-store'

/**
 * Moves a node in front of the row with the index `targetIndex`. If the node starts or ends a block, the
 * whole block is moved. To move the node to the end, pass the number of rows.
 */
export function moveAtom(id: string, targetIndex: number): void {
  const flow = useFlowStore()
  const { nodes } = flow
  const index = flow.indexOfNode(id)
  const [first, last] = flow.tree.blockAt(index)
  if (index < 0 || (targetIndex >= first && targetIndex <= last + 1)) return

  const block = nodes.slice(first, last + 1)
  const others = nodes.toSpliced(first, block.length)
  const position = targetIndex > last ? targetIndex - block.length : targetIndex
  useProjectDocStore().setNodes([...others.slice(0, position), ...block, ...others.slice(position)])
  flow.unfoldToNode(id)
  flow.activate(id)
}
