import { useBusy } from '@/foundation/helpers/use-busy'
import { moveFocusToDialog, rememberFocus } from '@/foundation/page/focus-return'
import { useModal, type OpenedModal, type EditedRecord } from '@/foundation/page/modals'
import { computed, reactive, watch } from 'vue'

/**
 * Returns a function that removes a closed modal and gives the focus back to the element that had it before.
 * The drawers of Ant Design Vue don't give the focus back.
 */
function createRemoval({ remove }: Pick<OpenedModal, 'remove'>) {
  const returnFocus = rememberFocus()
  return () => {
    remove()
    return returnFocus()
  }
}

/**
 * Returns the props that connect a dialog of Ant Design Vue with the modal that the component belongs to:
 * `<Modal v-bind="useDialogProps()">`. The dialog then closes on Cancel and Escape, and is removed after
 * its closing animation.
 */
export function useDialogProps() {
  const modal = useModal()
  return reactive({
    open: computed(() => modal.visible),
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    onCancel: () => modal.isSending || modal.close(),
    afterClose: createRemoval(modal),
  })
}

/** The same as `useDialogProps`, but for a drawer. */
export function useDrawerProps() {
  const modal = useModal()
  const removeDrawer = createRemoval(modal)
  return reactive({
    open: computed(() => modal.visible),
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    // Once the user has typed something, Escape or a click outside must not close the drawer.
    maskClosable: computed(() => !modal.hasUnsavedInput()),
    keyboard: computed(() => !modal.hasUnsavedInput()),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: (isOpen: boolean) => isOpen || removeDrawer(),
  })
}

/**
 * Like `useBusy`, for the request of a dialog or drawer. The user can't close the dialog or drawer until the
 * request has ended.
 */
export function useModalRequest(record: EditedRecord) {
  const modal = useModal()
  modal.record = record
  const busy = useBusy()
  let returnFocus = () => {}
  watch(
    busy.isBusy,
    (isBusy) => {
      modal.isSending = isBusy
      if (isBusy) returnFocus = moveFocusToDialog()
    },
    { flush: 'sync' },
  )
  // Return the focus only after the next update: until then, the fields are locked and can't take it.
  watch(busy.isBusy, (isBusy) => isBusy || returnFocus(), { flush: 'post' })
  return busy
}
