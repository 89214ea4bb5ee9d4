import { defineModal } from '@/ui'

export const pythonInstallModal = defineModal(() => import('./PythonInstallModal.vue'))

/**
 * Shows that an operation is in progress. With `isQuestion`, asks a question instead, and resolves to true if
 * the user confirms.
 */
export const pythonLoadingModal = defineModal<{ text: string; isQuestion?: boolean }, boolean>(
  () => import('./PythonLoadingModal.vue'),
)
