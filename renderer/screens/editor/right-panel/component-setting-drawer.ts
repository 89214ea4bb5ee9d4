import { defineModal } from '@/ui'

/** `toggledBy` is the selector of the button that opens and closes it: a click there is none outside. */
export const customComponentSettingDrawer = defineModal<{ toggledBy: string }>(
  () => import('./CustomComponentSettingDrawer.vue'),
)
