import { useModal } from '@/foundation/modals'
import { computed, reactive } from 'vue'

/**
 * What ties a dialog of the kit to the opened modal that it is: `<Modal v-bind="useDialogBinding()">` shows
 * it, closes it on Cancel and Escape, and removes it once it has left the screen.
 */
export function useDialogBinding() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    onCancel: () => modal.close(),
    afterClose: modal.remove,
  })
}

/** The same for a drawer. */
export function useDrawerBinding() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    onClose: () => modal.close(),
    onAfterOpenChange: (isOpen: boolean) => {
      if (!isOpen) modal.remove()
    },
  })
}
