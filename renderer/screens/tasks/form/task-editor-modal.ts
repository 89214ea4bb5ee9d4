import { defineModal } from '@/ui'

/** An empty id stands for a new task. Answers true once it is saved. */
export const taskEditorModal = defineModal<{ taskId: string }, true>(() => import('./TaskEditorModal.vue'))
