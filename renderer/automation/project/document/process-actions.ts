import { copyModule, createModule, deleteModule, getNewModuleName, renameModule } from '@/api/console/modules'
import {
  copyProcess,
  createProcess,
  deleteProcess,
  getNewProcessName,
  renameProcess,
  type ProcessOrModule,
} from '@/api/console/processes'
import { callsProcess, createFlowReferenceRemover } from '@/automation/flow/references'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useComponentUseStore } from './component-use-store'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

type Category = ProcessOrModule['resourceCategory']

interface ProcessCallers {
  processId: string
  processName: string
  nodes: { id: string; alias: string; row: number }[]
}

interface Requests {
  proposeName: (robotId: string) => Promise<string>
  create: (robotId: string, name: string) => Promise<string>
  copy: (robotId: string, id: string) => Promise<{ id: string; name: string }>
  rename: (robotId: string, id: string, name: string) => Promise<void>
  remove: (robotId: string, id: string, name: string) => Promise<boolean>
}

const requests: Record<Category, Requests> = {
  process: {
    proposeName: (robotId) => getNewProcessName({ robotId }),
    create: (robotId, processName) => createProcess({ robotId, processName }),
    copy: (robotId, processId) => copyProcess({ robotId, processId }),
    rename: (robotId, processId, processName) => renameProcess({ robotId, processId, processName }),
    remove: (robotId, processId, processName) => deleteProcess({ robotId, processId, processName }),
  },
  module: {
    proposeName: (robotId) => getNewModuleName({ robotId }),
    create: (robotId, moduleName) => createModule({ robotId, moduleName }),
    copy: (robotId, moduleId) => copyModule({ robotId, moduleId }),
    rename: (robotId, moduleId, moduleName) => renameModule({ robotId, moduleId, moduleName }),
    remove: (_robotId, moduleId) => deleteModule(moduleId),
  },
}

export const genProcessOrModuleName = (category: Category) =>
  requests[category].proposeName(useProcessStore().project.id)

export const reloadProcessOrModule = (resourceId: string): Promise<void> =>
  useLoadingStore().loadEntry(resourceId)

export async function addProcessOrModule(resourceCategory: Category, name: string): Promise<void> {
  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  const resourceId = await requests[resourceCategory].create(process.project.id, name)
  if (isStillOpen()) process.addItem({ resourceId, name, resourceCategory })
}

export async function copyProcessOrModule({ resourceId, resourceCategory }: ProcessOrModule): Promise<void> {
  const process = useProcessStore()
  const robotId = process.project.id
  const isStillOpen = process.createOpenCheck()
  // Save the flow first, because the server copies the stored version.
  await useSavingStore().saveSingleEntry(resourceId)
  const { id, name } = await requests[resourceCategory].copy(robotId, resourceId)
  if (isStillOpen()) process.addItem({ resourceId: id, name, resourceCategory })
}

export async function renameProcessOrModule(
  { resourceId, resourceCategory }: ProcessOrModule,
  name: string,
): Promise<void> {
  const process = useProcessStore()
  await requests[resourceCategory].rename(process.project.id, resourceId, name)
  process.updateItem(resourceId, { name })
}

async function remove({ resourceId, resourceCategory, name }: ProcessOrModule): Promise<void> {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const robotId = process.project.id
  const isStillOpen = process.createOpenCheck()
  // Load all other flows first, because the actions in them that call the deleted flow have to be updated.
  await useSavingStore().readNewestVersions(resourceId)
  // If the flow was already deleted on another computer, don't send a request, because the server would
  // reject it.
  const isGone = process.findItem(resourceId)?.isDeletedElsewhere
  if (!isGone && !(await requests[resourceCategory].remove(robotId, resourceId, name))) {
    void message.error(t('flowModel.deleteFailed'))
    return
  }
  void message.success(t('common.deleteSuccess'))
  if (!isStillOpen()) return

  process.removeItem(resourceId)
  doc.dropProcess(resourceId)
  useModuleStore().dropModule(resourceId)
  doc.updateNodesAndHistory(createFlowReferenceRemover(resourceId))
  await useComponentUseStore().trackComponentUsage()
}

/**
 * Deletes a flow or Python module. Actions that call it stay in the other flows, but no longer refer to it.
 * The next save of the robot waits until these actions are updated.
 */
export const removeProcessOrModule = (entry: ProcessOrModule) => useSavingStore().delayNextSave(remove(entry))

/**
 * Returns all actions that call the given sub-flow or Python module, grouped by the flows that contain them.
 */
export function searchSubProcess(id: string): ProcessCallers[] {
  const doc = useProjectDocStore()
  return useProcessStore().processList.flatMap(({ resourceId, name }) => {
    const nodes = doc
      .getProcessNodes(resourceId)
      .flatMap((node, index) =>
        callsProcess(node, id) ? { id: node.id, alias: node.alias, row: index + 1 } : [],
      )
    return nodes.length > 0 ? { processId: resourceId, processName: name, nodes } : []
  })
}
