import { nextTick } from 'vue'

/** Maps a dialog or drawer to the field from which it has taken the focus. */
const fieldsToFocus = new WeakMap<Element, HTMLElement>()

/**
 * Moves the focus from a field to the dialog or drawer around it. Call this before a form is sent: its fields
 * become inert and lose the focus, and key presses would then reach the page behind the dialog. The returned
 * function focuses the field again, unless another element has the focus by then.
 */
export function moveFocusToDialog(): () => void {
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
 * Remembers which element has the focus. Call this before a dialog opens, and call the returned function
 * after the dialog has closed: it focuses the remembered element again, unless another element has the focus.
 * Ant Design Vue fails to do this if a field or button took the focus as soon as the dialog opened.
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
