import { useBusy } from '@/foundation/helpers/use-busy'
import { useModal, type OpenedModal } from '@/foundation/page/modals'
import { computed, nextTick, reactive, watch } from 'vue'

/**
 * Removes the modal, and gives the focus back to what had it. The kit's drawers never do, nor its dialogs when a field
 * of theirs has asked for the focus at once.
 */
function useRemoval({ remove }: Pick<OpenedModal, 'remove'>) {
  const opener = document.activeElement
  return async () => {
    remove()
    await nextTick()
    if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus()
  }
}

/**
 * What ties a dialog of the kit to the opened modal that it is: `<Modal v-bind="useDialogBinding()">` shows
 * it, closes it on Cancel and Escape, and removes it once it has left the screen.
 */
export function useDialogBinding() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    onCancel: () => modal.isSending || modal.close(),
    afterClose: useRemoval(modal),
  })
}

/** The same for a drawer. */
export function useDrawerBinding() {
  const modal = useModal()
  const removeDrawer = useRemoval(modal)
  return reactive({
    open: computed(() => modal.visible),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: (isOpen: boolean) => isOpen || removeDrawer(),
  })
}

/** `useBusy` for what a dialog or drawer sends: until the answer, the user can't dismiss it. */
export function useSending() {
  const modal = useModal()
  const busy = useBusy()
  watch(busy.isBusy, (isBusy) => (modal.isSending = isBusy), { flush: 'sync' })
  return busy
}
