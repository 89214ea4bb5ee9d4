import { defineModal } from '@/ui'

/** The dialog for the settings of the task queue. Resolves to true if the settings were saved. */
export const queueConfigModal = defineModal<void, true>(() => import('./QueueConfigModal.vue'))
