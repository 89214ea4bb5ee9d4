import { isString } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { ProcessOrModule } from '@/api/console/processes'
import { PROCESS_OPEN_KEYS } from '@/app/constants'
import { MAIN_PROCESS_NAME } from '@/app/main-process'
import { StorageCache } from '@/automation/flow/storage-cache'
import { announce } from './document-events'

export interface RobotProject {
  id: string
  name: string
  version: number
  /** A custom component is edited like a robot. */
  isComponent?: boolean
}

export interface ProcessItem extends ProcessOrModule {
  isOpen: boolean
  isMain: boolean
  isLoading: boolean
  /** Whatever the name says: it has changes that aren't saved yet. */
  isSaveing: boolean
  /** Deleted elsewhere, and still here for what was unsaved in it. */
  isGone?: boolean
  /** Why it can't be shown. */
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

/** Which robot is open, its processes and modules, and the one of them that is shown. */
export const useProcessStore = defineStore('process', () => {
  const project = shallowRef(noProject)
  /** Its processes could not be listed. */
  const hasFailed = shallowRef(false)
  const processList = shallowRef<readonly ProcessItem[]>([])
  const activeProcessId = shallowRef('')
  let closings = 0

  const findItem = (id: string) => processList.value.find(({ resourceId }) => resourceId === id)

  function isReady(id: string): boolean {
    const item = findItem(id)
    return item !== undefined && !item.isLoading && !item.loadError
  }

  const isComponent = computed(() => Boolean(project.value.isComponent))
  const activeProcess = computed(() => findItem(activeProcessId.value))
  const operationDisabled = computed(() => !isReady(activeProcessId.value))

  function setProject(opened: RobotProject): void {
    project.value = opened
  }

  /** Answers a test that fails once the robot has been left, even when it is opened again. */
  function stillOpen(): () => boolean {
    const before = closings
    return () => closings === before
  }

  function setProcessList(entries: readonly ProcessOrModule[]): void {
    const remembered = openTabs.get(project.value.id)
    processList.value = entries
      .map((entry) => toItem(entry, remembered.includes(entry.resourceId)))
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
    // What is being typed belongs to the process that is left: an answer or a run can lead away from it at any time.
    announce('hand-over-typing')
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
    changeTabs((list) => list.map((item, place) => ({ ...item, isOpen: place === 0 })), '')

  /** Without a tab, unless it is to be shown. */
  function addItem(entry: ProcessOrModule, isShown = true): void {
    const { resourceId } = entry
    if (!findItem(resourceId)) processList.value = [...processList.value, toItem(entry, false)]
    if (isShown) openProcess(resourceId)
  }

  const removeItem = (id: string) => changeTabs((list) => list.filter(({ resourceId }) => resourceId !== id))

  function reset(): void {
    closings++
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
    stillOpen,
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
