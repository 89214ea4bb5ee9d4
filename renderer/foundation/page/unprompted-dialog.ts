import { h, type VNode, type VNodeChild } from 'vue'

const TEXT_FIELD = 'input, textarea, [contenteditable], [role=textbox]'

const isTyping = () => Boolean(document.activeElement?.closest(TEXT_FIELD))

/**
 * Returns whether a clicked HTML element needs the focus, like a log that the user scrolls with the keyboard.
 */
const needsFocus = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[role][tabindex="0"]') !== null

function leaveFocusInTextField({ el }: VNode): void {
  const dialog: HTMLElement | undefined = el?.closest('[role=dialog]')
  if (!dialog) return
  dialog.dataset.unasked = ''
  // While the user is typing in a text field behind the dialog, a click in the dialog must not take the focus
  // away from this field.
  dialog.addEventListener('mousedown', (event) => {
    const isTypingBelow = isTyping() && !dialog.contains(document.activeElement)
    if (!isTypingBelow || needsFocus(event.target)) return
    event.preventDefault()
    // Also hide the click from Ant Design Vue. If the user is typing in a date field, Ant Design Vue would
    // treat the click as the end of the input, and accept a date that is only half typed.
    event.stopPropagation()
  })
  // As soon as the dialog is visible, Ant Design Vue would take the focus from the text field in which the
  // user is typing. Without a `tabindex`, the dialog can't get the focus.
  if (isTyping()) el?.parentElement.removeAttribute('tabindex')
}

/**
 * Properties for a dialog that opens although the user hasn't asked for it, such as an alert. The user may be
 * typing somewhere else, so the dialog doesn't take the focus. Otherwise the next key press could trigger a
 * button of the dialog.
 */
export const unpromptedDialogProps = {
  autoFocusButton: null,
  modalRender: ({ originVNode }: { originVNode: VNodeChild }) =>
    h('div', { onVnodeMounted: leaveFocusInTextField }, [originVNode]),
}
