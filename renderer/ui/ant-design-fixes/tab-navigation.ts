// Lets the user move through all fields of a form or dialog with Tab. Without this code, Tab can't leave a
// date field of Ant Design Vue that includes a time, and can't reach the buttons of a confirmation popup.

const DATE_FIELD = '.ant-picker'
const FOCUSABLE =
  'a[href], button, input, select, textarea, [contenteditable]:not([contenteditable="false"]), [role][tabindex]'

// Editable text areas can have the focus, although the browser reports a `tabIndex` of -1 for some of them.
const canTakeFocus = (field: HTMLElement) =>
  (field.tabIndex >= 0 || field.isContentEditable) &&
  !field.matches(':disabled, [inert] *') &&
  field.checkVisibility()

/**
 * Returns the topmost dialog if the focus is outside of this dialog. This happens if the dialog opened by
 * itself, like an alert, and didn't interrupt the user's typing. It also happens if no element has the focus,
 * because the focused element was removed.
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
 * Returns the open confirmation popup that belongs to the focused button. Ant Design Vue adds the popup at
 * the end of the page, far away from the button, so the whole page is searched.
 */
function findOpenPopconfirm(target: HTMLElement): Element | undefined {
  if (!target.closest('.ant-popover-open, .ant-popconfirm')) return undefined
  return [...document.querySelectorAll('.ant-popconfirm')].findLast((popconfirm) =>
    popconfirm.checkVisibility(),
  )
}

/**
 * Lets the user move through the fields of a form or dialog with Tab. Elsewhere in a page, Tab has no effect,
 * because `key-guard.ts` disables it.
 */
export function enableTabNavigation(): void {
  // If another listener has already prevented the default action of Tab, the focused field uses this key
  // itself, for instance to indent code. But the user must be able to leave a date field with Tab.
  document.body.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab' || !(event.target instanceof HTMLElement)) return
    if (event.defaultPrevented && !event.target.closest(DATE_FIELD)) return
    // Focus the dialog itself and not its first button. The user may still be typing in another field, and
    // the next key would press the button.
    const dialog = dialogWithoutFocus(event.target)
    if (dialog) {
      event.preventDefault()
      return dialog.focus()
    }
    // Search for a dialog or section around the form first, because it may contain buttons that are outside
    // the form.
    const area =
      findOpenPopconfirm(event.target) ??
      event.target.closest('[role="dialog"], .ant-drawer') ??
      event.target.closest('section:has(form), [data-tab-area]') ??
      event.target.closest('form') ??
      // If a date range isn't part of a form, for instance above a list, Tab moves between its two inputs.
      event.target.closest('.ant-picker-range')
    if (!area) return
    const fields = [...area.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(canTakeFocus)
    const direction = event.shiftKey ? -1 : 1
    // If the dialog itself has the focus, it isn't in `fields`, and `indexOf` returns -1. Shift+Tab then has
    // to lead to the last field.
    const index = Math.max(fields.indexOf(event.target), event.shiftKey ? 0 : -1)
    const next = fields.at((index + direction) % fields.length)
    event.preventDefault()
    next?.focus()
    if (next instanceof HTMLInputElement) next.select()
  })
}
