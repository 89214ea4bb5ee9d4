import { SMARTCOMPONENT } from '@/app/route-names'
import type { SavedNode } from '@/automation/flow/flow-node'
import { withFlag } from '@/automation/flow/node-forms'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { runSelection } from '@/automation/project/editing/partial-runs'
import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore } from '@/automation/run/running-store'
import { useBusy } from '@/foundation/helpers/use-busy'
import { ignoreTold } from '@/foundation/page/failures'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { until } from '@vueuse/core'
import { once } from 'es-toolkit'
import { computed } from 'vue'
import type { usePackageCheck } from '../packages/package-check'
import type { SmartComp } from './smart-comp'

/** Enables a row in all states of its process, so that undo knows nothing of it. Answers the way back. */
function enableForNow(id: string, processId: string): () => void {
  const { rewriteNodes } = useProjectDocStore()
  const formers = new Map<SavedNode, SavedNode>()
  function enable(node: SavedNode): SavedNode {
    if (node.id !== id) return node
    const enabled = withFlag(node, 'disabled', false)
    formers.set(enabled, node)
    return enabled
  }
  // What was confirmed meanwhile is a new node.
  const putBack = (node: SavedNode) =>
    formers.get(node) ?? (node.id === id ? withFlag(node, 'disabled', true) : node)
  rewriteNodes(enable, [processId])
  return once(() => rewriteNodes(putBack, [processId]))
}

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
    const { activeProcessId } = useProcessStore()
    const disable = enableForNow(id, activeProcessId)
    // Whoever leaves before that has the robot saved as it was.
    const stop = guardUnsaved({
      route: SMARTCOMPONENT,
      isDirty: () => true,
      settle() {
        disable()
        return true
      },
      toKeep() {
        disable()
        return []
      },
    })
    try {
      await runSelection([id])
      await until(() => running.status).not.toBe('starting')
    } finally {
      stop()
      disable()
    }
    await useSavingStore().saveOnly(activeProcessId)
  }

  const run = () =>
    whileBusy(async () => {
      await packages.installAllPackages()
      if (packages.hasLackPackages.value) return console.warn('安装依赖失败:', packages.lackPackages.value)
      const number = editingSmartComp.value?.version
      const nodeId = !signal.aborted && (await saveSmartComp({ isTrial: true }))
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
