import { defineModal } from '@/ui'

/**
 * The dialog in which the user edits a task, or creates one if `taskId` is empty. Resolves to true if the
 * task was saved.
 */
export const taskEditorModal = defineModal<{ taskId: string }, true>(() => import('./TaskEditorModal.vue'))
