import { h, type VNode, type VNodeChild } from 'vue'

const TEXT_FIELD = 'input, textarea, [contenteditable], [role=textbox]'

const isTyping = () => Boolean(document.activeElement?.closest(TEXT_FIELD))

/** Returns whether the clicked element needs the focus, like a log that can be scrolled with the keyboard. */
const needsFocus = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[role][tabindex="0"]') !== null

function leaveFocusInTextField({ el }: VNode): void {
  const dialog: HTMLElement | undefined = el?.closest('[role=dialog]')
  if (!dialog) return
  dialog.dataset.unasked = ''
  // If the user is typing in a text field behind the dialog, a click in the dialog doesn't take the focus
  // from this field. Otherwise clicks work as usual, so that the text of the dialog can be selected.
  dialog.addEventListener('mousedown', (event) => {
    const isTypingBelow = isTyping() && !dialog.contains(document.activeElement)
    if (!isTypingBelow || needsFocus(event.target)) return
    event.preventDefault()
    // Ant Design Vue must not see the click. If the text field is a date field, Ant Design Vue would close
    // its calendar and accept a date that is only half typed.
    event.stopPropagation()
  })
  // Ant Design Vue focuses this element when the dialog has faded in. Without a `tabindex`, the element can't
  // get the focus.
  if (isTyping()) el?.parentElement.removeAttribute('tabindex')
}

/**
 * Properties for a dialog that opens unprompted, while the user may be typing somewhere else. No button of
 * the dialog gets the focus, so that the next key press can't trigger one. The text field in which the user
 * is typing keeps the focus, even if the user clicks a button of the dialog.
 */
export const unpromptedDialogProps = {
  autoFocusButton: null,
  modalRender: ({ originVNode }: { originVNode: VNodeChild }) =>
    h('div', { onVnodeMounted: leaveFocusInTextField }, [originVNode]),
}
