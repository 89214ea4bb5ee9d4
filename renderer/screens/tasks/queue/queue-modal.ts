import { defineModal } from '@/ui'

export const queueModal = defineModal(() => import('./QueueModal.vue'))
