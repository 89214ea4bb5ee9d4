import { defineModal } from '@/ui'

/** Answers true once the settings are saved. */
export const queueConfigModal = defineModal<void, true>(() => import('./QueueConfigModal.vue'))
