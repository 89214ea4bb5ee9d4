/*
 * Defines the dialog that lists task references, with a dynamically imported component.
 */
import type { TaskReferInfo } from '@/api/console/robots'
import { defineModal } from '@/ui'

export const taskReferInfoModal = defineModal<{ taskReferInfoList: TaskReferInfo[] }>(
  () => import('./TaskReferInfoModal.vue'),
)
