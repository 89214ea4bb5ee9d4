import type { AgentKeyRecord } from '@/api/console/api-keys'
import { defineModal } from '@/ui'

/**
 * `onRefresh` is called after the user has saved a key in the dialog. It has to load the list of keys again,
 * which is displayed behind the dialog.
 */
interface RefreshProps {
  onRefresh: () => unknown
}

export const newApiModal = defineModal<RefreshProps>(() => import('./NewApiModal.vue'))
export const veloraAgentModal = defineModal<RefreshProps & { data?: AgentKeyRecord }>(
  () => import('./VeloraAgentModal.vue'),
)
export const voucherModal = defineModal<RefreshProps>(() => import('./VoucherModal.vue'))
