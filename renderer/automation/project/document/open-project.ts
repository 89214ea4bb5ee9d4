import { effectScope, type EffectScope } from 'vue'
import { getProcessModuleList } from '@/api/console/processes'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'
import { determineUnsavedWorkOwner } from '@/foundation/page/stored-unsaved-work'
import { useAtomMetaStore } from './atom-meta-store'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useFlowStore } from './flow-store'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useParameterStore } from './parameter-store'
import { useProcessStore, type RobotProject } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useRobotWorkStore } from './robot-work-store'
import { useSavingStore } from './saving-store'
import { useVariableStore } from './variable-store'

const projectStores = [
  useProcessStore,
  useSavingStore,
  useComponentUseStore,
  useLoadingStore,
  useProjectDocStore,
  useModuleStore,
  useFlowStore,
  useParameterStore,
  useVariableStore,
  useDefinitionStore,
  useAtomMetaStore,
]

/**
 * These stores handle events while a robot is open. `useRobotWorkStore` has to be the last one: when a flow
 * was loaded, this store edits the flow to restore unsaved changes. The other stores can handle this edit
 * only if they already know that the flow was loaded.
 */
const listeningStores = [
  useComponentUseStore,
  useSavingStore,
  useFlowStore,
  useParameterStore,
  useDefinitionStore,
  useRobotWorkStore,
]
let listenerScope: EffectScope | undefined

/** Closes the open robot and discards all of its data on this page, including unsaved changes. */
export function closeProject(): void {
  const robotId = useProcessStore().project.id
  listenerScope?.stop()
  projectStores.forEach((useStore) => useStore().reset())
  if (robotId) emitPageEvent('project-closed', robotId)
}

/**
 * Called after changes from another computer were applied to the open robot. The changed flows may use new
 * variables and parameters, so these are loaded again. If a request fails, the user sees an error message.
 */
function reloadVariables(): void {
  void useVariableStore().load()
  void useParameterStore().load()
}

/**
 * Opens a robot in the editor. Resolves when the list of its flows is loaded. The flows themselves are loaded
 * afterwards. Never rejects: if the list can't be loaded, `hasFailed` in `useProcessStore` is true.
 */
export async function openProject(project: RobotProject): Promise<void> {
  closeProject()
  listenerScope = effectScope(true)
  listenerScope.run(() => {
    listeningStores.forEach((useStore) => useStore().listen())
    onPageEvent('changed-elsewhere', reloadVariables)
  })

  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  process.setProject(project)
  void useAtomMetaStore().atomMeta.execute()
  void useVariableStore().load()

  const requests = Promise.all([getProcessModuleList({ robotId: project.id }), determineUnsavedWorkOwner()])
  const [entries] = (await requests.catch(reportFailure)) ?? []
  if (!isStillOpen()) return
  if (!entries) return void (process.hasFailed = true)
  process.setProcessList(entries)
  emitPageEvent('project-opened', project.id)
  if (entries.length > 0) void useLoadingStore().loadProject()
}
