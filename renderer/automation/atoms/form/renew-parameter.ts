import type { FormValue } from '@/api/console/atoms'
import { allParameters, type FlowNode, type SavedNode } from '../../flow/flow-node'
import { useDefinitionStore } from '../../project/document/definition-store'
import { useProcessStore } from '../../project/document/process-store'
import { useProjectDocStore } from '../../project/document/project-doc-store'

/**
 * For a value that has to follow something outside the flow, or that a control starts with. That shows when the user
 * looks at the row, which is no undo step: it would end redo. Without a new value, the stored one stays.
 */
export function renewParameter(
  nodeId: string | undefined,
  key: string,
  renew: (stored: FormValue | undefined, node: FlowNode) => FormValue | undefined,
): void {
  const { editorNodeOf, withFormValues } = useDefinitionStore()

  function change(saved: SavedNode): SavedNode {
    if (saved.id !== nodeId) return saved
    const node = editorNodeOf(saved)
    const value = renew(allParameters(node).find((item) => item.key === key)?.value, node)
    return value === undefined ? saved : withFormValues(saved, { [key]: value })
  }
  useProjectDocStore().rewriteNodes(change, [useProcessStore().activeProcessId])
}
