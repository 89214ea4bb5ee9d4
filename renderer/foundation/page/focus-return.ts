import { nextTick } from 'vue'

/** Maps a dialog to the field that has to get the focus back from this dialog. */
const fieldsToFocus = new WeakMap<Element, HTMLElement>()

/**
 * Moves the focus from a field to the dialog that contains the field. Returns a function that focuses the
 * field again, unless the user has focused something else. Call this before the fields of the dialog are
 * disabled: a disabled field loses the focus, and key presses would then reach the page behind the dialog.
 */
export function moveFocusToDialogTemporarily(): () => void {
  const focused = document.activeElement
  const dialog = focused
    ?.closest('.ant-modal-body, .ant-drawer-body')
    ?.closest<HTMLElement>('.ant-modal-wrap, .ant-drawer')
  if (!dialog || !(focused instanceof HTMLElement)) return () => {}
  fieldsToFocus.set(dialog, focused)
  dialog.focus({ preventScroll: true })
  return () => {
    fieldsToFocus.delete(dialog)
    if (document.activeElement === dialog) focused.focus()
  }
}

/**
 * Remembers which HTML element has the focus. Call this before a dialog opens. After the dialog has closed,
 * call the returned function to focus the same element again. Ant Design Vue doesn't always do this.
 */
export function rememberFocus(): () => Promise<void> {
  const { activeElement } = document
  const opener = (activeElement && fieldsToFocus.get(activeElement)) ?? activeElement
  return async () => {
    await nextTick()
    const isFocusLost = [document.body, activeElement].includes(document.activeElement)
    if (isFocusLost && opener instanceof HTMLElement) opener.focus()
  }
}
