import { isEqual } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { EditingComponent } from '@/api/console/components'
import { addComponentRobotUse, deleteComponentRobotUse } from '@/api/console/robots'
import { componentIdOfKey, isComponentAtomKey } from '@/automation/flow/atom-keys'
import { diffIds } from '@/foundation/helpers/ids'
import { onPageEvent } from '@/foundation/page/event-bus'
import { ignoreTold, reportFailure } from '@/foundation/page/failures'
import { useLoadingStore } from './loading-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'

/** Tells the service which components the open robot uses, however they came and went: undo counts too. */
export const useComponentUseStore = defineStore('componentUse', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const loading = useLoadingStore()

  const recorded = new Set<string>()
  let lastTried = diffIds<string>([], [])
  let lastReport = Promise.resolve()
  /** Of each component, among the nodes that are loaded. */
  const oldestVersions = shallowRef(new Map<string, number>())

  const nodesIn = (processId: string) =>
    doc.getProcessNodes(processId).filter(({ key }) => isComponentAtomKey(key))
  const componentsIn = (processId: string) => nodesIn(processId).map(({ key }) => componentIdOfKey(key))

  const difference = () =>
    diffIds(
      [...recorded],
      [...new Set(process.processList.flatMap(({ resourceId }) => componentsIn(resourceId)))],
    )

  async function report(isStillOpen: () => boolean): Promise<void> {
    lastTried = difference()
    if (!isStillOpen() || Object.values(lastTried).every((ids) => ids.length === 0)) return
    // What is known is reported also where one can't be fetched.
    await loading.loadAllProcesses().catch(ignoreTold)
    if (!isStillOpen()) return

    const robotId = process.project.id
    const { addIds, deleteIds } = difference()
    // A process that can't be read may still use them.
    const isAllRead = process.processList.every(
      ({ resourceId, resourceCategory }) => resourceCategory === 'module' || doc.loadedNodesOf(resourceId),
    )
    for (const componentId of addIds) {
      await addComponentRobotUse({ robotId, componentId })
      if (isStillOpen()) recorded.add(componentId)
    }
    for (const componentId of isAllRead ? deleteIds : []) {
      await deleteComponentRobotUse({ robotId, componentId })
      if (isStillOpen()) recorded.delete(componentId)
    }
    lastTried = difference()
  }

  /** What fails has been shown. It keeps no flow from being saved, and is tried again by the next save. */
  function trackComponentUsage(): Promise<void> {
    const isStillOpen = process.stillOpen()
    return (lastReport = lastReport.then(() => report(isStillOpen)).catch(reportFailure))
  }

  function noteVersions(): void {
    const oldest = new Map<string, number>()
    for (const { key, version } of process.processList.flatMap(({ resourceId }) => nodesIn(resourceId))) {
      const id = componentIdOfKey(key)
      if (Number(version)) oldest.set(id, Math.min(Number(version), oldest.get(id) ?? Infinity))
    }
    if (!isEqual(oldest, oldestVersions.value)) oldestVersions.value = oldest
  }

  /** Undo and paste bring back nodes that are older than the service thinks; they too can be updated. */
  function asInFlow<Component extends Pick<EditingComponent, 'componentId' | 'version' | 'isLatest'>>(
    component: Component,
  ): Component {
    const version = oldestVersions.value.get(component.componentId)
    return version && version < (component.version ?? 0) ? { ...component, version, isLatest: 0 } : component
  }

  function reset(): void {
    recorded.clear()
    oldestVersions.value = new Map()
  }

  function listen(): void {
    onPageEvent('entry-loaded', (id) => {
      for (const componentId of componentsIn(id)) recorded.add(componentId)
      noteVersions()
    })
    onPageEvent('entry-changed', () => {
      noteVersions()
      // A report that the service refuses isn't repeated with every key.
      if (!isEqual(difference(), lastTried)) void trackComponentUsage()
    })
  }

  return { trackComponentUsage, asInFlow, listen, reset }
})
