import { getRequireList, type PackageRecord } from '@/api/console/requirements'
import { orNoRows } from '@/api/request'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useProcessStore } from '../project/document/process-store'

export type PackageOperation = 'installing' | 'upgrading' | 'uninstalling'

/** The Python packages that the open robot needs. */
export const usePythonPackageStore = defineStore('pythonPackage', () => {
  const process = useProcessStore()
  const pythonPackageList = shallowRef<PackageRecord[]>([])
  const listState = ref<'loading' | 'loaded' | 'failed'>('loading')
  const pyLoadingType = ref<PackageOperation>()
  /** What the installer said during the last upgrade. */
  const upgradeOutput = ref('')
  let lastQuestion = 0

  async function updatePythonList(): Promise<void> {
    const question = ++lastQuestion
    const isStillOpen = process.stillOpen()
    listState.value = 'loading'
    const list = await orNoRows(getRequireList({ robotId: process.project.id })).catch(() => undefined)
    if (question !== lastQuestion || !isStillOpen()) return
    listState.value = list ? 'loaded' : 'failed'
    if (list) pythonPackageList.value = list
  }

  /** An operation that is under way goes on. */
  function reset(): void {
    lastQuestion++
    pythonPackageList.value = []
    upgradeOutput.value = ''
  }

  return { pythonPackageList, listState, pyLoadingType, upgradeOutput, updatePythonList, reset }
})
