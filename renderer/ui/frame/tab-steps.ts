/** The kit's calendar keeps the key for its panels, and those that show a time never let it go. */
const HOLDS_TAB = '.ant-picker'
const reachable =
  'a[href], button, input, select, textarea, [contenteditable]:not([contenteditable="false"]), [role][tabindex]'

// An editable element takes the focus although its index reads -1.
const takesFocus = (field: HTMLElement) =>
  (field.tabIndex >= 0 || field.isContentEditable) &&
  !field.matches(':disabled, [inert] *') &&
  field.checkVisibility()

/** What has come by itself left the focus where it was, and what has closed may have left it nowhere. */
function dialogWithoutFocus(target: HTMLElement): HTMLElement | undefined {
  const shown = [...document.querySelectorAll('.ant-modal:not([class*="-leave"])')]
  const dialog = shown.findLast((one) => one.checkVisibility())?.closest<HTMLElement>('[role=dialog]')
  if (!dialog || dialog.contains(target)) return undefined
  return target === document.body || 'unasked' in dialog.dataset ? dialog : undefined
}

/** It stands at the end of the page, where no step from its button would lead. */
function questionAt(target: HTMLElement): Element | undefined {
  if (!target.closest('.ant-popover-open, .ant-popconfirm')) return undefined
  return [...document.querySelectorAll('.ant-popconfirm')].findLast((question) => question.checkVisibility())
}

/**
 * Lets Tab step through the fields of a form or dialog, as people expect when they type. Elsewhere the
 * pages keep the key from moving the focus, since they are a desktop window and no document.
 */
export function stepThroughFieldsByTab(): void {
  // On the body, where only a field that uses the key itself has prevented its default.
  document.body.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab' || !(event.target instanceof HTMLElement)) return
    if (event.defaultPrevented && !event.target.closest(HOLDS_TAB)) return
    // Not to its button yet: the next key may still be meant for the field.
    const dialog = dialogWithoutFocus(event.target)
    if (dialog) {
      event.preventDefault()
      return dialog.focus()
    }
    // The buttons of a dialog, or of a card, stand beside its form.
    const area =
      questionAt(event.target) ??
      event.target.closest('[role="dialog"], .ant-drawer') ??
      event.target.closest('section:has(form), [data-tab-area]') ??
      event.target.closest('form') ??
      // The two texts of a period, in a list's filters too.
      event.target.closest('.ant-picker-range')
    if (!area) return
    const fields = [...area.querySelectorAll<HTMLElement>(reachable)].filter(takesFocus)
    const step = event.shiftKey ? -1 : 1
    // From the frame itself, back leads to the last one.
    const place = Math.max(fields.indexOf(event.target), event.shiftKey ? 0 : -1)
    const next = fields.at((place + step) % fields.length)
    event.preventDefault()
    next?.focus()
    if (next instanceof HTMLInputElement) next.select()
  })
}
