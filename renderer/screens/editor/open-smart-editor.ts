import { SMARTCOMPONENT } from '@/app/route-names'
import { smartIdOfKey } from '@/automation/flow/atom-keys'
import type { SavedNode } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { insertAtom } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { useRoutePush } from '@/foundation/page/navigation'
import { message } from '@/ui'

/**
 * Key of the palette entry with which the user creates a smart component: an action whose Python code is
 * written by a language model.
 */
export const NEW_SMART_COMPONENT = 'smart-component'

async function openSmartEditor(query: Record<string, string | number>): Promise<void> {
  if (!useFlowStore().loadedNodes) return void message.warning(t('smartComponent.needsProcess'))
  const { project, activeProcessId: processId } = useProcessStore()
  const { id: projectId, name: projectName, isComponent } = project
  // These values become part of the address of the next screen. So if the user reloads the page there, the
  // client can open the same flow of the same robot or reusable component again.
  const robotQuery = { projectId, projectName, ...(isComponent && { type: 'component' }), processId }
  await useRoutePush({ name: SMARTCOMPONENT, query: { ...robotQuery, ...query } })
}

export const editSmartComponent = ({ key, version, id }: Pick<SavedNode, 'key' | 'version' | 'id'>) =>
  openSmartEditor({ smartId: smartIdOfKey(key), version, nodeId: id })

/**
 * Inserts an action from the palette into the flow, by default below the active row. If the user has chosen
 * to create a smart component, opens the screen for this instead.
 */
export function insertPaletteAtom(atomKey: string, flowIndex?: number): Promise<unknown> {
  if (atomKey !== NEW_SMART_COMPONENT) return insertAtom(atomKey, flowIndex)
  const flow = useFlowStore()
  return openSmartEditor({ newIndex: flowIndex ?? flow.indexOfNode(flow.activeId) + 1 })
}
