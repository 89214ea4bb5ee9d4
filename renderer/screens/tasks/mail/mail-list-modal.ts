import { defineModal } from '@/ui'

export const mailListModal = defineModal(() => import('./MailListModal.vue'))
