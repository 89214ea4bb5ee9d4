import { noBreakpointKeys } from '@/automation/flow/blocks'
import type { NodeFlags } from '@/automation/flow/flow-node'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { emitPageEvent } from '../document/document-events'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'

/**
 * Enables or disables several actions, so that all of them are in the same state afterwards. `node` is the
 * action whose menu the user has opened: if it is disabled, all actions are enabled, and vice versa.
 */
export function toggleAtomsEnabled(ids: readonly string[], node: NodeFlags): void {
  useFlowStore().setNodeFlag(ids, 'disabled', !node.disabled)
}

export function setBreakpoints(ids: readonly string[], on: boolean): void {
  const flow = useFlowStore()
  const targets = ids.flatMap((id) => flow.nodes[flow.indexOfNode(id)] ?? [])
  const accepted = targets.filter(({ key }) => !noBreakpointKeys.includes(key)).map(({ id }) => id)
  if (accepted.length < targets.length) void message.warning(t('arrange.breakpointNotAllowed'))
  if (accepted.length === 0) return

  flow.setNodeFlag(accepted, 'breakpoint', on)
  emitPageEvent('breakpoints-changed', on, useProcessStore().activeProcessId, accepted)
}
