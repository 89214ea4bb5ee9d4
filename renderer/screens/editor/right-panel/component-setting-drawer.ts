import { defineModal } from '@/ui'
import { ref } from 'vue'

/**
 * Class of the button that opens and closes the drawer. The drawer also closes on clicks outside, but ignores
 * clicks on this button.
 */
export const SETTING_TOGGLE_CLASS = '_tools-custom-comp-setting'

const drawer = defineModal<{ toggledBy: string }>(() => import('./CustomComponentSettingDrawer.vue'))

export const isComponentDrawerOpen = ref(false)

export function toggleComponentDrawer(): void {
  if (isComponentDrawerOpen.value) return drawer.close()
  isComponentDrawerOpen.value = true
  void drawer
    .open({ toggledBy: `.${SETTING_TOGGLE_CLASS}` })
    .then(() => (isComponentDrawerOpen.value = false))
}
