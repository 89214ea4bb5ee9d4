import { useBusy } from '@/foundation/helpers/use-busy'
import { holdFocus, returnFocusLater } from '@/foundation/page/focus-return'
import { useModal, type OpenedModal, type RecordName } from '@/foundation/page/modals'
import { computed, reactive, watch } from 'vue'

/**
 * Returns a function that removes a closed modal and gives the focus back to the element that had it before.
 * The drawers of Ant Design Vue don't give the focus back.
 */
function createRemoval({ remove }: Pick<OpenedModal, 'remove'>) {
  const returnFocus = returnFocusLater()
  return () => {
    remove()
    return returnFocus()
  }
}

/**
 * Returns the props that connect a dialog of Ant Design Vue with the modal that the component belongs to:
 * `<Modal v-bind="useDialogBinding()">`. The dialog then closes on Cancel and Escape, and is removed after
 * its closing animation.
 */
export function useDialogBinding() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    onCancel: () => modal.isSending || modal.close(),
    afterClose: createRemoval(modal),
  })
}

/** The same as `useDialogBinding`, but for a drawer. */
export function useDrawerBinding() {
  const modal = useModal()
  const removeDrawer = createRemoval(modal)
  return reactive({
    open: computed(() => modal.visible),
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    // Once the user has typed something, Escape or a click outside must not close the drawer.
    maskClosable: computed(() => !modal.isTyped()),
    keyboard: computed(() => !modal.isTyped()),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: (isOpen: boolean) => isOpen || removeDrawer(),
  })
}

/**
 * Like `useBusy`, for the request of a dialog or drawer. The user can't close the dialog or drawer until the
 * request has ended.
 */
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
  // Return the focus only after the next update: until then, the fields are locked and can't take it.
  watch(busy.isBusy, (isBusy) => isBusy || returnFocus(), { flush: 'post' })
  return busy
}
