/*
 * Defines the dialog for creating a team market, loaded on demand.
 */
import { defineModal } from '@/ui'

export const createMarketModal = defineModal(() => import('./CreateTeamMarketModal.vue'))
