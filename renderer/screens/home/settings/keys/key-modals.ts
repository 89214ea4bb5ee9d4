import type { AgentKeyRecord } from '@/api/console/api-keys'
import { defineModal } from '@/ui'

/**
 * `onRefresh` is called when the user has changed something in the dialog, and loads the list behind the
 * dialog again.
 */
interface RefreshProps {
  onRefresh: () => unknown
}

export const newApiModal = defineModal<RefreshProps>(() => import('./NewApiModal.vue'))
export const veloraAgentModal = defineModal<RefreshProps & { data?: AgentKeyRecord }>(
  () => import('./VeloraAgentModal.vue'),
)
export const voucherModal = defineModal<RefreshProps>(() => import('./VoucherModal.vue'))
