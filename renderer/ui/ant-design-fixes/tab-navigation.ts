// Makes Tab lead through all fields of a form or dialog, whereas in Ant Design Vue, Tab can't leave a date
// field with a time, and can't reach the buttons of a confirmation popup.

const DATE_FIELD = '.ant-picker'
const FOCUSABLE =
  'a[href], button, input, select, textarea, [contenteditable]:not([contenteditable="false"]), [role][tabindex]'

// An editable element can have the focus although its `tabIndex` is -1.
const canTakeFocus = (field: HTMLElement) =>
  (field.tabIndex >= 0 || field.isContentEditable) &&
  !field.matches(':disabled, [inert] *') &&
  field.checkVisibility()

/**
 * Returns the topmost dialog if the focus is outside of it. An unprompted dialog doesn't take the focus, and
 * a dialog that was closed may have left the page without a focused element.
 */
function dialogWithoutFocus(target: HTMLElement): HTMLElement | undefined {
  const dialogs = [...document.querySelectorAll('.ant-modal:not([class*="-leave"])')]
  const dialog = dialogs
    .findLast((element) => element.checkVisibility())
    ?.closest<HTMLElement>('[role=dialog]')
  if (!dialog || dialog.contains(target)) return undefined
  return target === document.body || 'unasked' in dialog.dataset ? dialog : undefined
}

/**
 * Returns the open confirmation popup of the focused button. Ant Design Vue puts the popup at the end of the
 * page, far away from its button.
 */
function findOpenPopconfirm(target: HTMLElement): Element | undefined {
  if (!target.closest('.ant-popover-open, .ant-popconfirm')) return undefined
  return [...document.querySelectorAll('.ant-popconfirm')].findLast((popconfirm) =>
    popconfirm.checkVisibility(),
  )
}

/**
 * Lets Tab move through the fields of a form or dialog. Elsewhere in a page, Tab does nothing, because
 * `key-guard.ts` makes the page behave like a desktop window.
 */
export function enableTabNavigation(): void {
  // `key-guard.ts` prevents the default of every Tab, but on the document, which is after this listener.
  // Here, the default is prevented only if the focused field uses Tab itself.
  document.body.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab' || !(event.target instanceof HTMLElement)) return
    if (event.defaultPrevented && !event.target.closest(DATE_FIELD)) return
    // Focus the dialog and not yet its button, because the next key may still be meant for the field.
    const dialog = dialogWithoutFocus(event.target)
    if (dialog) {
      event.preventDefault()
      return dialog.focus()
    }
    // Look for the dialog or card before the form, because their buttons are outside the form.
    const area =
      findOpenPopconfirm(event.target) ??
      event.target.closest('[role="dialog"], .ant-drawer') ??
      event.target.closest('section:has(form), [data-tab-area]') ??
      event.target.closest('form') ??
      // Outside a form, for instance above a list, Tab moves between the two inputs of a date range.
      event.target.closest('.ant-picker-range')
    if (!area) return
    const fields = [...area.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(canTakeFocus)
    const direction = event.shiftKey ? -1 : 1
    // If the dialog itself has the focus, Shift+Tab leads to the last field.
    const index = Math.max(fields.indexOf(event.target), event.shiftKey ? 0 : -1)
    const next = fields.at((index + direction) % fields.length)
    event.preventDefault()
    next?.focus()
    if (next instanceof HTMLInputElement) next.select()
  })
}
