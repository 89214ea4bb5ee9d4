import { defineModal } from '@/ui'

export const pythonInstallModal = defineModal(() => import('./PythonInstallModal.vue'))

/** A question, which answers true when it is confirmed, or the notice of an operation that is under way. */
export const pythonLoadingModal = defineModal<{ text: string; isQuestion?: boolean }, boolean>(
  () => import('./PythonLoadingModal.vue'),
)
