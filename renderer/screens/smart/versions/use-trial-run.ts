import { useFlowStore } from '@/automation/project/document/flow-store'
import { runSelection } from '@/automation/project/editing/partial-runs'
import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore } from '@/automation/run/running-store'
import { useBusy } from '@/foundation/helpers/use-busy'
import { ignoreTold } from '@/foundation/page/failures'
import { until } from '@vueuse/core'
import { computed } from 'vue'
import type { usePackageCheck } from '../packages/package-check'
import type { SmartComp } from './smart-comp'

/** Runs the edited version as the one node of the flow that it is. */
export function useTrialRun(
  { saveSmartComp, editingSmartComp, loggedNumber, signal }: SmartComp,
  packages: ReturnType<typeof usePackageCheck>,
) {
  const flow = useFlowStore()
  const running = useRunningStore()
  const { clearLogs } = useRunlogStore()
  const { isBusy, whileBusy } = useBusy()

  /** The engine skips a disabled row, so that is enabled until the engine has taken the flow. */
  async function runRow(id: string): Promise<void> {
    if (!flow.rowOf(id)?.disabled) return runSelection([id])
    flow.setNodeFlag([id], 'disabled', false)
    try {
      await runSelection([id])
      await until(() => running.status).not.toBe('starting')
    } finally {
      flow.setNodeFlag([id], 'disabled', true)
    }
  }

  const run = () =>
    whileBusy(async () => {
      await packages.installAllPackages()
      if (packages.hasLackPackages.value) return console.warn('安装依赖失败:', packages.lackPackages.value)
      const number = editingSmartComp.value?.version
      const nodeId = !signal.aborted && (await saveSmartComp())
      if (!nodeId) return
      clearLogs()
      loggedNumber.value = number
      await runRow(nodeId)
    }).catch((error) => {
      console.warn('运行失败:', error)
      ignoreTold(error)
    })

  return {
    isBusy,
    isRunning: computed(() => running.isEditorRun),
    run,
    stop: () => whileBusy(running.stopShown),
  }
}
