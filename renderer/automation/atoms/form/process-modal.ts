import { defineModal } from '@/ui'
import type { ProcessItem } from '../../project/document/process-store'

/** Renames the item, or creates a sub-process or Python module. */
export const processModal = defineModal<{ type: ProcessItem['resourceCategory']; processItem?: ProcessItem }>(
  () => import('./ProcessModal.vue'),
)
