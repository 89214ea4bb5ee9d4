import { h, type VNode, type VNodeChild } from 'vue'

const TEXT_FIELD = 'input, textarea, [contenteditable], [role=textbox]'

const isTyping = () => Boolean(document.activeElement?.closest(TEXT_FIELD))

function leaveKeyboard({ el }: VNode): void {
  const dialog: HTMLElement | undefined = el?.closest('[role=dialog]')
  if (!dialog) return
  dialog.dataset.unasked = ''
  // Where nobody types, its text can be selected.
  dialog.addEventListener('mousedown', (event) => isTyping() && event.preventDefault())
  // The kit gives the focus to this element once it has faded in.
  if (isTyping()) el?.parentElement.removeAttribute('tabindex')
}

/**
 * For a dialog that comes by itself: keys that are under way are meant for something else. They press none of its
 * buttons, and the field in which the user types keeps the focus, also when a button is clicked.
 */
export const unasked = {
  autoFocusButton: null,
  modalRender: ({ originVNode }: { originVNode: VNodeChild }) =>
    h('div', { onVnodeMounted: leaveKeyboard }, [originVNode]),
}
