import type { AgentKeyRecord } from '@/api/console/api-keys'
import { defineModal } from '@/ui'

/** Each tells its list when there is something new to show. */
interface Refreshing {
  onRefresh: () => unknown
}

export const newApiModal = defineModal<Refreshing>(() => import('./NewApiModal.vue'))
export const veloraAgentModal = defineModal<Refreshing & { data?: AgentKeyRecord }>(
  () => import('./VeloraAgentModal.vue'),
)
export const voucherModal = defineModal<Refreshing>(() => import('./VoucherModal.vue'))
