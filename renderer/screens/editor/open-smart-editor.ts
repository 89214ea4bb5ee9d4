import { SMARTCOMPONENT } from '@/app/route-names'
import { smartIdOfKey } from '@/automation/flow/atom-keys'
import type { SavedNode } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { insertAtom } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { useRoutePush } from '@/foundation/page/navigation'
import { message } from '@/ui'

/** Key of the palette entry with which the user creates a new smart component. */
export const NEW_SMART_COMPONENT = 'smart-component'

async function openSmartEditor(query: Record<string, string | number>): Promise<void> {
  if (!useFlowStore().loadedNodes) return void message.warning(t('smartComponent.needsProcess'))
  const { project, activeProcessId: processId } = useProcessStore()
  const { id: projectId, name: projectName, isComponent } = project
  // These values are part of the address. If the user reloads the page there, the client can open the same
  // process of the same robot or component again.
  const robotQuery = { projectId, projectName, ...(isComponent && { type: 'component' }), processId }
  await useRoutePush({ name: SMARTCOMPONENT, query: { ...robotQuery, ...query } })
}

export const editSmartComponent = ({ key, version, id }: Pick<SavedNode, 'key' | 'version' | 'id'>) =>
  openSmartEditor({ smartId: smartIdOfKey(key), version, nodeId: id })

/**
 * Inserts an atom from the palette at an index of the flow, by default below the active row. For a new smart
 * component, opens the screen in which the user creates it.
 */
export function insertPaletteAtom(key: string, position?: number): Promise<unknown> {
  if (key !== NEW_SMART_COMPONENT) return insertAtom(key, position)
  const flow = useFlowStore()
  return openSmartEditor({ newIndex: position ?? flow.indexOfNode(flow.activeId) + 1 })
}
