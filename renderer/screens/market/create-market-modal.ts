import { defineModal } from '@/ui'

export const teamMarketModal = defineModal(() => import('./CreateTeamMarketModal.vue'))
