/*
 * Defines a modal for one robot; its component is imported dynamically.
 */
import { defineModal } from '@/ui'

export const versionHistoryModal = defineModal<{ robotId: string }>(() => import('./VersionHistoryModal.vue'))
