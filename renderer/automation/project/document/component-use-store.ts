import { isEqual } from 'es-toolkit'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { EditingComponent } from '@/api/console/components'
import { addComponentRobotUse, deleteComponentRobotUse } from '@/api/console/robots'
import { getComponentId, isComponentAtomKey } from '@/automation/flow/atom-keys'
import { diffIds } from '@/foundation/helpers/ids'
import { onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported, reportFailure } from '@/foundation/page/failures'
import { useLoadingStore } from './loading-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'

/**
 * Reports to the server which reusable components the open robot uses. A new report is sent whenever an edit
 * of a flow changes this.
 */
export const useComponentUseStore = defineStore('componentUse', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const loading = useLoadingStore()

  const reportedIds = new Set<string>()
  let lastDifference = diffIds<string>([], [])
  let lastRequest = Promise.resolve()
  /**
   * For each reusable component, the oldest version that the loaded flows use. The keys are the ids of the
   * components.
   */
  const oldestVersions = shallowRef(new Map<string, number>())

  const nodesIn = (processId: string) =>
    doc.getProcessNodes(processId).filter(({ key }) => isComponentAtomKey(key))
  const componentIdsIn = (processId: string) => nodesIn(processId).map(({ key }) => getComponentId(key))

  const findDifference = () =>
    diffIds(
      [...reportedIds],
      [...new Set(process.processList.flatMap(({ resourceId }) => componentIdsIn(resourceId)))],
    )

  async function reportUsage(isStillOpen: () => boolean): Promise<void> {
    lastDifference = findDifference()
    if (!isStillOpen() || Object.values(lastDifference).every((ids) => ids.length === 0)) return
    // If a flow can't be loaded, report the reusable components in the other flows nevertheless.
    await loading.loadAllProcesses().catch(rethrowUnlessReported)
    if (!isStillOpen()) return

    const robotId = process.project.id
    const { addIds, deleteIds } = findDifference()
    // A flow that could not be loaded may still use a reusable component. In this case, don't report any
    // component as unused.
    const areAllLoaded = process.processList.every(
      ({ resourceId, resourceCategory }) => resourceCategory === 'module' || doc.loadedNodesOf(resourceId),
    )
    for (const componentId of addIds) {
      await addComponentRobotUse({ robotId, componentId })
      if (isStillOpen()) reportedIds.add(componentId)
    }
    for (const componentId of areAllLoaded ? deleteIds : []) {
      await deleteComponentRobotUse({ robotId, componentId })
      if (isStillOpen()) reportedIds.delete(componentId)
    }
    lastDifference = findDifference()
  }

  /**
   * Reports to the server which reusable components the robot uses. Never rejects, because the robot must be
   * saved even if the report fails. The next save repeats the report.
   */
  function trackComponentUsage(): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    return (lastRequest = lastRequest.then(() => reportUsage(isStillOpen)).catch(reportFailure))
  }

  function updateOldestVersions(): void {
    const oldest = new Map<string, number>()
    for (const { key, version } of process.processList.flatMap(({ resourceId }) => nodesIn(resourceId))) {
      const id = getComponentId(key)
      if (Number(version)) oldest.set(id, Math.min(Number(version), oldest.get(id) ?? Infinity))
    }
    if (!isEqual(oldest, oldestVersions.value)) oldestVersions.value = oldest
  }

  /**
   * Returns a reusable component with the version that the flows really use. After undo or paste, this
   * version can be older than the one that the server knows. `isLatest` is then 0, so that the user can
   * update the component.
   */
  function withUsedVersion<Component extends Pick<EditingComponent, 'componentId' | 'version' | 'isLatest'>>(
    component: Component,
  ): Component {
    const version = oldestVersions.value.get(component.componentId)
    return version && version < (component.version ?? 0) ? { ...component, version, isLatest: 0 } : component
  }

  function reset(): void {
    reportedIds.clear()
    lastDifference = diffIds([], [])
    oldestVersions.value = new Map()
  }

  function listen(): void {
    onPageEvent('entry-loaded', (id) => {
      for (const componentId of componentIdsIn(id)) reportedIds.add(componentId)
      updateOldestVersions()
    })
    onPageEvent('entry-changed', () => {
      updateOldestVersions()
      // Only send a report if this edit has changed which reusable components the robot uses. Otherwise, a
      // report that the server rejects would be repeated after every edit.
      if (!isEqual(findDifference(), lastDifference)) void trackComponentUsage()
    })
  }

  return { trackComponentUsage, withUsedVersion, listen, reset }
})
