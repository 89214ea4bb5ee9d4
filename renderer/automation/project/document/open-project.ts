import { effectScope, type EffectScope } from 'vue'
import { getProcessModuleList } from '@/api/console/processes'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'
import { findOwner } from '@/foundation/page/kept-work'
import { useAtomMetaStore } from './atom-meta-store'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { announce } from './document-events'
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

/** These keep up with the document for as long as a robot is open. The last one edits it when it has loaded. */
const listeningStores = [
  useComponentUseStore,
  useSavingStore,
  useFlowStore,
  useParameterStore,
  useDefinitionStore,
  useRobotWorkStore,
]
let listening: EffectScope | undefined

/** Drops all that belongs to the open robot, whether saved or not. */
export function closeProject(): void {
  const robotId = useProcessStore().project.id
  listening?.stop()
  projectStores.forEach((useStore) => useStore().reset())
  if (robotId) announce('project-closed', robotId)
}

/** What has come from elsewhere may use things that came about there, too. A failure has been told. */
function refresh(): void {
  void useVariableStore().load()
  void useParameterStore().load()
}

/** Done once the robot's processes are listed; their content follows. Never rejects: the process store `hasFailed`. */
export async function openProject(project: RobotProject): Promise<void> {
  closeProject()
  listening = effectScope(true)
  listening.run(() => {
    listeningStores.forEach((useStore) => useStore().listen())
    onPageEvent('changed-elsewhere', refresh)
  })

  const process = useProcessStore()
  const isStillOpen = process.stillOpen()
  process.setProject(project)
  void useAtomMetaStore().atomMeta.execute()
  void useVariableStore().load()

  const asked = Promise.all([getProcessModuleList({ robotId: project.id }), findOwner()])
  const [entries] = (await asked.catch(reportFailure)) ?? []
  if (!isStillOpen()) return
  if (!entries) return void (process.hasFailed = true)
  process.setProcessList(entries)
  announce('project-opened', project.id)
  if (entries.length > 0) void useLoadingStore().loadProject()
}
