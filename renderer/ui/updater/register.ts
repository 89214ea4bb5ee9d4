import { defineAsyncComponent } from 'vue'
import { registerModal } from '@/foundation/modals'

/** For the main window, the only one that tells of updates. */
export function registerUpdaterModal(): void {
  registerModal(
    'UpdaterModal',
    defineAsyncComponent(() => import('./UpdaterModal.vue')),
  )
}
