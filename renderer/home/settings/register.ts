/*
 * Registers the modal `SettingCenter` and its props type; its component is loaded only when it is
 * first rendered.
 */
import { registerModal } from '@/foundation/modals'
import { defineAsyncComponent } from 'vue'

declare module '@/foundation/modals' {
  interface Modals {
    SettingCenter: { props: Record<string, never> }
  }
}

export function registerSettingCenter(): void {
  registerModal(
    'SettingCenter',
    defineAsyncComponent(() => import('./SettingCenter.vue')),
  )
}
