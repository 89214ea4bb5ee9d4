import { SMARTCOMPONENT } from '@/app/route-names'
import { smartIdOfKey } from '@/automation/flow/atom-keys'
import type { SavedNode } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { insertAtom } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { useRoutePush } from '@/foundation/page/navigation'
import { message } from '@/ui'

/** The palette's entry for a smart component that is yet to be written. */
export const NEW_SMART_COMPONENT = 'smart-component'

async function openSmartEditor(query: Record<string, string | number>): Promise<void> {
  if (!useFlowStore().loadedNodes) return void message.warning(t('smartComponent.needsProcess'))
  const { project, activeProcessId: processId } = useProcessStore()
  const { id: projectId, name: projectName, isComponent } = project
  // After a reload there, the page opens the same process of the same robot or component behind it.
  const place = { projectId, projectName, ...(isComponent && { type: 'component' }), processId }
  await useRoutePush({ name: SMARTCOMPONENT, query: { ...place, ...query } })
}

export const editSmartComponent = ({ key, version, id }: Pick<SavedNode, 'key' | 'version' | 'id'>) =>
  openSmartEditor({ smartId: smartIdOfKey(key), version, nodeId: id })

/** Without a position, below the active row. */
export function addFromPalette(key: string, position?: number): Promise<unknown> {
  if (key !== NEW_SMART_COMPONENT) return insertAtom(key, position)
  const flow = useFlowStore()
  return openSmartEditor({ newIndex: position ?? flow.indexOfNode(flow.activeId) + 1 })
}
