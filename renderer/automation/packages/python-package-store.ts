import { getRequireList, type PackageRecord } from '@/api/console/requirements'
import { resolveToList } from '@/api/request'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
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
  /** The output of the installer during the last upgrade. */
  const upgradeOutput = ref('')
  const startRequest = createLatestRequestCheck()

  async function updatePythonList(): Promise<void> {
    const isNewest = startRequest()
    const isStillOpen = process.createOpenCheck()
    listState.value = 'loading'
    const list = await resolveToList(getRequireList({ robotId: process.project.id })).catch(() => undefined)
    if (!isNewest() || !isStillOpen()) return
    listState.value = list ? 'loaded' : 'failed'
    if (list) pythonPackageList.value = list
  }

  /** Clears the list of Python packages. An installation or upgrade that is in progress continues. */
  function reset(): void {
    // Make sure that the response to a pending request is ignored, because it belongs to the previous robot.
    startRequest()
    pythonPackageList.value = []
    upgradeOutput.value = ''
  }

  return { pythonPackageList, listState, pyLoadingType, upgradeOutput, updatePythonList, reset }
})
