/*
 * Defines the problem report dialog, whose component is loaded on demand.
 */
import { defineModal } from '@/ui'

export const complaintModal = defineModal(() => import('./ComplaintModal.vue'))
