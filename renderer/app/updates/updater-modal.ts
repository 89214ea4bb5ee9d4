/*
 * Defines the update dialog, whose component is loaded by a dynamic import.
 */
import { defineModal } from '@/ui'

export const updaterModal = defineModal<{ needUpdate: boolean; latestVersion: string; updateNote?: string }>(
  () => import('./UpdaterModal.vue'),
)
