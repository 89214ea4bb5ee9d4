import { isEqual } from 'es-toolkit'
import { defineStore } from 'pinia'
import { addComponentRobotUse, deleteComponentRobotUse } from '@/api/console/robots'
import { componentIdOfKey, isComponentAtomKey } from '@/automation/flow/atom-keys'
import { diffIds } from '@/foundation/helpers/ids'
import { onPageEvent } from '@/foundation/page/event-bus'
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

  const componentsIn = (processId: string) =>
    doc
      .getProcessNodes(processId)
      .filter(({ key }) => isComponentAtomKey(key))
      .map(({ key }) => componentIdOfKey(key))

  const difference = () =>
    diffIds(
      [...recorded],
      [...new Set(process.processList.flatMap(({ resourceId }) => componentsIn(resourceId)))],
    )

  async function report(isStillOpen: () => boolean): Promise<void> {
    lastTried = difference()
    if (!isStillOpen() || Object.values(lastTried).every((ids) => ids.length === 0)) return
    await loading.loadAllProcesses()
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
    return (lastReport = lastReport.then(() => report(isStillOpen)).catch(console.warn))
  }

  onPageEvent('entry-loaded', (id) => componentsIn(id).forEach((componentId) => recorded.add(componentId)))
  onPageEvent('entry-changed', () => {
    // A report that the service refuses isn't repeated with every key.
    if (!isEqual(difference(), lastTried)) void trackComponentUsage()
  })

  return { trackComponentUsage, reset: () => recorded.clear() }
})
