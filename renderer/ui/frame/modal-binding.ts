import { useBusy } from '@/foundation/helpers/use-busy'
import { useModal } from '@/foundation/page/modals'
import { computed, nextTick, reactive, watch } from 'vue'

/**
 * What ties a dialog of the kit to the opened modal that it is: `<Modal v-bind="useDialogBinding()">` shows
 * it, closes it on Cancel and Escape, and removes it once it has left the screen.
 */
export function useDialogBinding() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    onCancel: () => modal.isSending || modal.close(),
    afterClose: modal.remove,
  })
}

/** The same for a drawer. It gives the focus back to what had it, as the kit's dialogs do by themselves. */
export function useDrawerBinding() {
  const modal = useModal()
  const opener = document.activeElement
  return reactive({
    open: computed(() => modal.visible),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: async (isOpen: boolean) => {
      if (isOpen) return
      modal.remove()
      await nextTick()
      if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus()
    },
  })
}

/** `useBusy` for what a dialog or drawer sends: until the answer, the user can't dismiss it. */
export function useSending() {
  const modal = useModal()
  const busy = useBusy()
  watch(busy.isBusy, (isBusy) => (modal.isSending = isBusy), { flush: 'sync' })
  return busy
}
