import type { RunPosition } from '@/automation/run/run-debugger'
import { until } from '@vueuse/core'
import { nextTick } from 'vue'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'

/**
 * Shows an action in the editor: opens the flow that contains the action, selects the action and scrolls to
 * it. If the action was deleted, only opens the flow.
 */
export async function showAtom({ processId, atomId }: RunPosition): Promise<void> {
  if (!atomId) return
  const process = useProcessStore()
  if (processId) process.openProcess(processId)
  await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  await nextTick()
  const flow = useFlowStore()
  if (flow.indexOfNode(atomId) < 0) return
  flow.activate(atomId)
  flow.emitScrollToNode(atomId)
}
