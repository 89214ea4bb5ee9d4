import { defineModal } from '@/ui'

/** Answers an edited design as it is stored: its JSON text, or an empty text when it has no controls. */
export const customDialogDesigner = defineModal<{ title: string; option: string }, string>(
  () => import('./CustomDialogDesigner.vue'),
)
