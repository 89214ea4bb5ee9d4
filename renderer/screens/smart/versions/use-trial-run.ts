import { SMARTCOMPONENT } from '@/app/route-names'
import type { SavedNode } from '@/automation/flow/flow-node'
import { withNodeFlag } from '@/automation/flow/node-forms'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { runSelection } from '@/automation/project/editing/partial-runs'
import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore } from '@/automation/run/running-store'
import { useBusy } from '@/foundation/helpers/use-busy'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { until } from '@vueuse/core'
import { once } from 'es-toolkit'
import { computed } from 'vue'
import type { usePackageCheck } from '../packages/package-check'
import type { SmartComp } from './smart-comp'

/**
 * Enables a disabled action of the flow for a short time. The undo history is changed as well, so that the
 * user doesn't get an additional undo step. Returns a function that disables the action again.
 */
function enableTemporarily(id: string, processId: string): () => void {
  const { updateNodesAndHistory } = useProjectDocStore()
  const originalNodes = new Map<SavedNode, SavedNode>()
  function enable(node: SavedNode): SavedNode {
    if (node.id !== id) return node
    const enabled = withNodeFlag(node, 'disabled', false)
    originalNodes.set(enabled, node)
    return enabled
  }
  // If the action was saved in the meantime, the flow contains a new object for it, which isn't in
  // `originalNodes`. This object has to be disabled, too.
  const restoreNode = (node: SavedNode) =>
    originalNodes.get(node) ?? (node.id === id ? withNodeFlag(node, 'disabled', true) : node)
  updateNodesAndHistory(enable, [processId])
  return once(() => updateNodesAndHistory(restoreNode, [processId]))
}

/**
 * Lets the user start and stop a trial run, which runs only the edited action and not the rest of the flow.
 */
export function useTrialRun(
  { saveSmartComp, editingSmartComp, loggedVersionNumber, signal }: SmartComp,
  packages: ReturnType<typeof usePackageCheck>,
) {
  const flow = useFlowStore()
  const running = useRunningStore()
  const { clearLogs } = useRunlogStore()
  const { isBusy, whileBusy } = useBusy()

  /**
   * Runs one action of the flow. The engine skips disabled actions, so a disabled action is enabled until the
   * engine has received the flow.
   */
  async function runRow(id: string): Promise<void> {
    if (!flow.rowOf(id)?.disabled) return runSelection([id])
    const { activeProcessId } = useProcessStore()
    const disable = enableTemporarily(id, activeProcessId)
    // The action is only enabled for this trial run. If the user leaves the page before the run has started,
    // disable the action again, so that the robot isn't saved with the enabled action.
    const stop = registerUnsavedWork({
      route: SMARTCOMPONENT,
      isDirty: () => true,
      saveOrAsk() {
        disable()
        return true
      },
      getWorkToKeep() {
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
    await useSavingStore().saveSingleEntry(activeProcessId)
  }

  const run = () =>
    whileBusy(async () => {
      await packages.installAllPackages()
      if (packages.hasLackPackages.value) return console.warn('安装依赖失败:', packages.lackPackages.value)
      const number = editingSmartComp.value?.version
      const nodeId = !signal.aborted && (await saveSmartComp({ isTrial: true }))
      if (!nodeId) return
      clearLogs()
      loggedVersionNumber.value = number
      await runRow(nodeId)
    }).catch((error) => {
      console.warn('运行失败:', error)
      rethrowUnlessReported(error)
    })

  return {
    isBusy,
    isRunning: computed(() => running.isEditorRun),
    run,
    stop: () => whileBusy(running.stopCurrentRun),
  }
}
