import { defineModal } from '@/ui'

export const pythonInstallModal = defineModal(() => import('./PythonInstallModal.vue'))

/**
 * Shows that Python packages are being installed, upgraded or removed. With `isQuestion`, asks a question
 * instead, and resolves to true if the user confirms.
 */
export const pythonLoadingModal = defineModal<{ text: string; isQuestion?: boolean }, boolean>(
  () => import('./PythonLoadingModal.vue'),
)
