/*
 * Builds a node from a component version and puts it into a copy of the loaded node list, which is
 * then handed on.
 */
import type { SmartCompVersion } from '@/api/console/smart'
import { newNodeId } from '@/automation/flow/names'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { afterActiveRow, growFlow, showInserted } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { isEqual } from 'es-toolkit'
import { nodeOfVersion } from './smart-version'

/** Updates the node in the active process, or inserts one, in one undo step. Answers its id. */
export function placeInFlow(
  key: string,
  version: SmartCompVersion,
  { nodeId, newIndex = afterActiveRow() }: { nodeId?: string; newIndex?: number },
): string {
  const nodes = useFlowStore().loadedNodes
  if (!nodes) {
    void message.error(t('smartComponent.notInserted'))
    throw new ToldError('No process is open')
  }
  // A missing `nodeId`, or one that is no longer in the flow, finds nothing and leads to an
  // insertion.
  const former = nodes.find(({ id }) => id === nodeId)
  // Order matters: the former node's id replaces the new one, but the given `key` overrides the
  // former key.
  const node = nodeOfVersion(version, { id: newNodeId(key), ...former, key })
  if (!former) {
    growFlow(nodes.toSpliced(newIndex, 0, node))
    showInserted(node, [node.id])
  } else if (!isEqual(node, former)) {
    // An equal node never gets here, so the document stays untouched.
    useProjectDocStore().setNodes(nodes.with(nodes.indexOf(former), node))
  }
  return node.id
}
