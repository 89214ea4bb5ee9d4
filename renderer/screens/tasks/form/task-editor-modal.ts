import { defineModal } from '@/ui'

/** Edits a task, or creates a new one if `taskId` is empty. Resolves to true if the task was saved. */
export const taskEditorModal = defineModal<{ taskId: string }, true>(() => import('./TaskEditorModal.vue'))
