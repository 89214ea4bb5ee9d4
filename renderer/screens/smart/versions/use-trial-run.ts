import { runSelection } from '@/automation/project/editing/partial-runs'
import { useRunningStore } from '@/automation/run/running-store'
import { useBusy } from '@/foundation/helpers/use-busy'
import { ignoreTold } from '@/foundation/page/failures'
import { computed } from 'vue'
import type { usePackageCheck } from '../packages/package-check'
import type { SmartComp } from './smart-comp'

/** Runs the edited version as the one node of the flow that it is. */
export function useTrialRun(
  { saveSmartComp, signal }: SmartComp,
  packages: ReturnType<typeof usePackageCheck>,
) {
  const running = useRunningStore()
  const { isBusy, whileBusy } = useBusy()

  const run = () =>
    whileBusy(async () => {
      await packages.installAllPackages()
      if (packages.hasLackPackages.value) return console.warn('安装依赖失败:', packages.lackPackages.value)
      const nodeId = !signal.aborted && (await saveSmartComp())
      if (nodeId) await runSelection([nodeId])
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
