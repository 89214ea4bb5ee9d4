import { defineModal } from '@/ui'

/** Edits the settings of the task queue. Resolves to true if they were saved. */
export const queueConfigModal = defineModal<void, true>(() => import('./QueueConfigModal.vue'))
