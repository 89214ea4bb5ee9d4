import type { TeamMarket } from '@/api/console/market-teams'
import { defineModal } from '@/ui'

type Props = { market: TeamMarket }

export const inviteUserModal = defineModal<Props>(() => import('./InviteUser.vue'))
export const transferOwnershipModal = defineModal<Props>(() => import('./GiveOwner.vue'))
export const dissolveMarketModal = defineModal<Props>(() => import('./FireTeam.vue'))
