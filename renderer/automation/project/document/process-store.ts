import { isString } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { ProcessOrModule } from '@/api/console/processes'
import { PROCESS_OPEN_KEYS } from '@/app/constants'
import { MAIN_PROCESS_NAME } from '@/app/translate-main-process-name'
import { StorageCache } from '@/automation/flow/storage-cache'
import { emitPageEvent } from './document-events'

export interface RobotProject {
  id: string
  name: string
  version: number
  /** True if the editor shows a reusable component. Such a component is edited like a robot. */
  isComponent?: boolean
}

export interface ProcessItem extends ProcessOrModule {
  isOpen: boolean
  isMain: boolean
  isLoading: boolean
  /** True if the flow or Python module has unsaved changes, even if no save is in progress. */
  isSaveing: boolean
  /**
   * True if the flow or Python module was deleted on another computer, but stays open here because it has
   * unsaved changes.
   */
  isDeletedElsewhere?: boolean
  /** The error message to display if the flow or Python module could not be loaded. */
  loadError?: string
}

const noProject: RobotProject = { id: '', name: '', version: 0 }

const openTabs = new StorageCache(PROCESS_OPEN_KEYS, 10, isString)

export const isMainProcess = ({ name, resourceCategory }: ProcessOrModule) =>
  resourceCategory === 'process' && name === MAIN_PROCESS_NAME

function toItem(entry: ProcessOrModule, isOpen: boolean): ProcessItem {
  const isMain = isMainProcess(entry)
  return { ...entry, isMain, isOpen: isOpen || isMain, isLoading: true, isSaveing: false }
}

/** The open robot, the list of its flows and Python modules, and the id of the one that the user sees. */
export const useProcessStore = defineStore('process', () => {
  const project = shallowRef(noProject)
  /** True if the list of flows could not be loaded. */
  const hasFailed = shallowRef(false)
  const processList = shallowRef<readonly ProcessItem[]>([])
  const activeProcessId = shallowRef('')
  let closeCount = 0

  const findItem = (id: string) => processList.value.find(({ resourceId }) => resourceId === id)

  function isReady(id: string): boolean {
    const item = findItem(id)
    return item !== undefined && !item.isLoading && !item.loadError
  }

  const isComponent = computed(() => Boolean(project.value.isComponent))
  const activeProcess = computed(() => findItem(activeProcessId.value))
  const operationDisabled = computed(() => !isReady(activeProcessId.value))

  function setProject(newProject: RobotProject): void {
    project.value = newProject
  }

  /**
   * Returns a function that checks whether the robot is still open, for instance when a response arrives.
   * Once the robot was closed, this function returns false, even if the same robot was opened again.
   */
  function createOpenCheck(): () => boolean {
    const countBefore = closeCount
    return () => closeCount === countBefore
  }

  function setProcessList(entries: readonly ProcessOrModule[]): void {
    const openTabIds = openTabs.get(project.value.id)
    processList.value = entries
      .map((entry) => toItem(entry, openTabIds.includes(entry.resourceId)))
      .sort((a, b) => Number(b.isMain) - Number(a.isMain))
    activeProcessId.value = processList.value[0]?.resourceId ?? ''
  }

  function updateItem(id: string, change: Partial<ProcessItem>): void {
    processList.value = processList.value.map((item) =>
      item.resourceId === id ? { ...item, ...change } : item,
    )
  }

  type ListChange = (list: readonly ProcessItem[]) => readonly ProcessItem[]

  function changeTabs(change: ListChange, activeId = activeProcessId.value): void {
    // Apply the text that the user is typing before another flow becomes active and the text field
    // disappears. This can happen at any time, for instance during a debug run.
    emitPageEvent('store-typed-text')
    const list = change(processList.value)
    processList.value = list
    const open = list.filter(({ isOpen }) => isOpen).map(({ resourceId }) => resourceId)
    activeProcessId.value = open.includes(activeId) ? activeId : (list[0]?.resourceId ?? '')
    openTabs.set(project.value.id, open)
  }

  const withTab =
    (id: string, isOpen: boolean): ListChange =>
    (list) =>
      list.map((item) => (item.resourceId === id ? { ...item, isOpen } : item))

  function openProcess(id: string): void {
    if (findItem(id)) changeTabs(withTab(id, true), id)
  }

  const closeProcess = (id: string) => changeTabs(withTab(id, false))

  const closeAllChildProcess = () =>
    changeTabs((list) => list.map((item, index) => ({ ...item, isOpen: index === 0 })), '')

  /** Adds a flow or Python module to the list. If `isShown` is true, also opens it in a tab. */
  function addItem(entry: ProcessOrModule, isShown = true): void {
    const { resourceId } = entry
    if (!findItem(resourceId)) processList.value = [...processList.value, toItem(entry, false)]
    if (isShown) openProcess(resourceId)
  }

  const removeItem = (id: string) => changeTabs((list) => list.filter(({ resourceId }) => resourceId !== id))

  function reset(): void {
    closeCount++
    activeProcessId.value = ''
    processList.value = []
    hasFailed.value = false
    project.value = noProject
  }

  return {
    project,
    hasFailed,
    isComponent,
    processList,
    activeProcessId,
    activeProcess,
    operationDisabled,
    findItem,
    isReady,
    setProject,
    createOpenCheck,
    setProcessList,
    updateItem,
    openProcess,
    closeProcess,
    closeAllChildProcess,
    addItem,
    removeItem,
    reset,
  }
})
