import { useFlowStore } from '../document/flow-store'
import { useProjectDocStore } from '../document/project-doc-store'

/**
 * Moves an action above the row with the index `targetIndex`, or to the end if `targetIndex` is the number of
 * rows. If the action starts or ends a block, such as If … End If, the whole block is moved.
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
