import { defineModal } from '@/ui'

/**
 * Lets the user design a dialog that a robot shows. Resolves to the edited design as JSON text, or to an
 * empty text if the design has no controls. Resolves to `undefined` if nothing was changed.
 */
export const customDialogDesigner = defineModal<{ title: string; option: string }, string>(
  () => import('./CustomDialogDesigner.vue'),
)
