import type { SmartCompVersion } from '@/api/console/smart'
import { newNodeId } from '@/automation/flow/names'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import {
  getPositionBelowActiveRow,
  replaceNodesAndWarnIfTooMany,
  selectInsertedNodes,
} from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { isEqual } from 'es-toolkit'
import { createNodeFromVersion } from './smart-version'

/**
 * Adds a smart component (written by a language model) to the open flow as a new action. If the flow already
 * contains the action `nodeId`, this action is updated instead. Returns the id of the action.
 */
export function insertOrUpdateNode(
  key: string,
  version: SmartCompVersion,
  { nodeId, newIndex = getPositionBelowActiveRow() }: { nodeId?: string; newIndex?: number },
): string {
  const nodes = useFlowStore().loadedNodes
  if (!nodes) {
    void message.error(t('smartComponent.notInserted'))
    throw new ReportedError('No process is open')
  }
  const existingNode = nodes.find(({ id }) => id === nodeId)
  const node = createNodeFromVersion(version, { id: newNodeId(key), ...existingNode, key })
  if (!existingNode) {
    replaceNodesAndWarnIfTooMany(nodes.toSpliced(newIndex, 0, node))
    selectInsertedNodes(node, [node.id])
  } else if (!isEqual(node, existingNode)) {
    useProjectDocStore().setNodes(nodes.with(nodes.indexOf(existingNode), node))
  }
  return node.id
}
