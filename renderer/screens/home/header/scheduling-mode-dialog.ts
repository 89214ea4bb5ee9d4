/*
 * Defines the scheduling mode dialog, whose component is loaded on demand.
 */
import { defineModal } from '@/ui'

export const schedulingModeDialog = defineModal(() => import('./SchedulingModeDialog.vue'))
