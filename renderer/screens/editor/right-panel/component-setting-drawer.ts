import { defineModal } from '@/ui'
import { ref } from 'vue'

/**
 * CSS class of the toolbar button that opens and closes the settings drawer. The drawer closes itself when
 * the user clicks outside, but not for a click on this button. Otherwise the same click would open the drawer
 * again.
 */
export const SETTING_TOGGLE_CLASS = '_tools-custom-comp-setting'

const drawer = defineModal<{ toggledBy: string }>(() => import('./CustomComponentSettingDrawer.vue'))

export const isComponentDrawerOpen = ref(false)

export function toggleComponentSettings(): void {
  if (isComponentDrawerOpen.value) return drawer.close()
  isComponentDrawerOpen.value = true
  void drawer
    .open({ toggledBy: `.${SETTING_TOGGLE_CLASS}` })
    .then(() => (isComponentDrawerOpen.value = false))
}
