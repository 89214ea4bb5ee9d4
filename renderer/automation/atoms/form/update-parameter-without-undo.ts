import type { FormValue } from '@/api/console/atoms'
import { getAllParameters, type FlowNode, type SavedNode } from '../../flow/flow-node'
import { useDefinitionStore } from '../../project/document/definition-store'
import { useProcessStore } from '../../project/document/process-store'
import { useProjectDocStore } from '../../project/document/project-doc-store'

/**
 * Updates a parameter without an undo step, for changes that the user hasn't made, such as initial values. An
 * undo step would prevent the user from redoing the steps that were undone before. If `getNewValue` returns
 * `undefined`, the stored value is kept.
 */
export function updateParameterWithoutUndo(
  nodeId: string | undefined,
  key: string,
  getNewValue: (stored: FormValue | undefined, node: FlowNode) => FormValue | undefined,
): void {
  const { editorNodeOf, withFormValues } = useDefinitionStore()

  function change(saved: SavedNode): SavedNode {
    if (saved.id !== nodeId) return saved
    const node = editorNodeOf(saved)
    const value = getNewValue(getAllParameters(node).find((item) => item.key === key)?.value, node)
    return value === undefined ? saved : withFormValues(saved, { [key]: value })
  }
  useProjectDocStore().updateNodesAndHistory(change, [useProcessStore().activeProcessId])
}
