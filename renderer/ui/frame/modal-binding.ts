import { useBusy } from '@/foundation/helpers/use-busy'
import { holdFocus, returnFocusLater } from '@/foundation/page/focus-return'
import { useModal, type OpenedModal, type RecordName } from '@/foundation/page/modals'
import { computed, reactive, watch } from 'vue'

/** Removes the modal, and gives the focus back to what had it. The kit's drawers never do. */
function useRemoval({ remove }: Pick<OpenedModal, 'remove'>) {
  const returnFocus = returnFocusLater()
  return () => {
    remove()
    return returnFocus()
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
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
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
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    // A stray click or key takes nothing along that was typed.
    maskClosable: computed(() => !modal.isTyped()),
    keyboard: computed(() => !modal.isTyped()),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: (isOpen: boolean) => isOpen || removeDrawer(),
  })
}

/** `useBusy` for what a dialog or drawer sends: until the answer, the user can't dismiss it. */
export function useSending(record: RecordName) {
  const modal = useModal()
  modal.record = record
  const busy = useBusy()
  let returnFocus = () => {}
  watch(
    busy.isBusy,
    (isBusy) => {
      modal.isSending = isBusy
      if (isBusy) returnFocus = holdFocus()
    },
    { flush: 'sync' },
  )
  // Not before they can have it again.
  watch(busy.isBusy, (isBusy) => isBusy || returnFocus(), { flush: 'post' })
  return busy
}
