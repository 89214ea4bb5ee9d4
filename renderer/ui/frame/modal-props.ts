import { useBusy } from '@/foundation/helpers/use-busy'
import { moveFocusToDialogTemporarily, rememberFocus } from '@/foundation/page/focus-return'
import { useModal, type OpenedModal, type EditedRecord } from '@/foundation/page/modals'
import { computed, reactive, watch } from 'vue'

/**
 * Returns a function that removes a closed dialog or drawer, and gives the focus back to the element that had
 * it before the dialog opened. Ant Design Vue doesn't do this for drawers.
 */
function createRemoval({ remove }: Pick<OpenedModal, 'remove'>) {
  const returnFocus = rememberFocus()
  return () => {
    remove()
    return returnFocus()
  }
}

/**
 * Returns the props for the `Modal` component of Ant Design Vue: `<Modal v-bind="useDialogProps()">`. Use
 * them in a component that is opened with `defineModal`. The dialog then closes on Cancel and Escape, and is
 * removed after its closing animation.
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

/**
 * Returns the props for the `Drawer` component of Ant Design Vue: `<Drawer v-bind="useDrawerProps()">`. Use
 * them in a component that is opened with `defineModal`.
 */
export function useDrawerProps() {
  const modal = useModal()
  const removeDrawer = createRemoval(modal)
  return reactive({
    open: computed(() => modal.visible),
    class: computed(() => (modal.isSending ? 'is-sending' : undefined)),
    // Once the user has typed something, Escape or a click outside must not close the drawer, because the
    // typed values would be lost.
    maskClosable: computed(() => !modal.hasUnsavedInput()),
    keyboard: computed(() => !modal.hasUnsavedInput()),
    onClose: () => modal.isSending || modal.close(),
    onAfterOpenChange: (isOpen: boolean) => isOpen || removeDrawer(),
  })
}

/**
 * Prevents the user from closing a dialog or drawer while it is sending a request. Run the request with the
 * returned function `whileBusy`. `record` identifies what the user edits, such as the id of a robot.
 */
export function useModalRequest(record: EditedRecord): ReturnType<typeof useBusy> {
  const modal = useModal()
  modal.record = record
  const busy = useBusy()
  let returnFocus = () => {}
  watch(
    busy.isBusy,
    (isBusy) => {
      modal.isSending = isBusy
      if (isBusy) returnFocus = moveFocusToDialogTemporarily()
    },
    { flush: 'sync' },
  )
  // Focus the previous field again only after the page has been updated. Before the update, the fields are
  // still locked and can't have the focus.
  watch(busy.isBusy, (isBusy) => isBusy || returnFocus(), { flush: 'post' })
  return busy
}
