import { h, type VNode, type VNodeChild } from 'vue'

const TEXT_FIELD = 'input, textarea, [contenteditable], [role=textbox]'

const isTyping = () => Boolean(document.activeElement?.closest(TEXT_FIELD))

/** The lines of a log, for instance: they can be selected, and scrolled by keys. */
const takesKeyboard = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[role][tabindex="0"]') !== null

function leaveKeyboard({ el }: VNode): void {
  const dialog: HTMLElement | undefined = el?.closest('[role=dialog]')
  if (!dialog) return
  dialog.dataset.unasked = ''
  // Where nobody types, its text can be selected.
  dialog.addEventListener('mousedown', (event) => {
    const isTypingBelow = isTyping() && !dialog.contains(document.activeElement)
    if (!isTypingBelow || takesKeyboard(event.target)) return
    event.preventDefault()
    // The kit would take it for a way out of the field's calendar, and half a date for a whole one.
    event.stopPropagation()
  })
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
