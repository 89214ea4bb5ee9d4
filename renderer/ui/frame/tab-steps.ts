/** The kit's calendar keeps the key for its panels, and those that show a time never let it go. */
const HOLDS_TAB = '.ant-picker'
const reachable =
  'a[href], button, input, select, textarea, [contenteditable]:not([contenteditable="false"]), [role][tabindex]'

// An editable element takes the focus although its index reads -1.
const takesFocus = (field: HTMLElement) =>
  (field.tabIndex >= 0 || field.isContentEditable) &&
  !field.matches(':disabled, [inert] *') &&
  field.checkVisibility()

/**
 * Lets Tab step through the fields of a form or dialog, as people expect when they type. Elsewhere the
 * pages keep the key from moving the focus, since they are a desktop window and no document.
 */
export function stepThroughFieldsByTab(): void {
  // On the body, where only a field that uses the key itself has prevented its default.
  document.body.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab' || !(event.target instanceof HTMLElement)) return
    if (event.defaultPrevented && !event.target.closest(HOLDS_TAB)) return
    // The buttons of a dialog, or of a card, stand beside its form.
    const area =
      event.target.closest('[role="dialog"], .ant-drawer') ??
      event.target.closest('section:has(form), [data-tab-area]') ??
      event.target.closest('form') ??
      // The two texts of a period, in a list's filters too.
      event.target.closest('.ant-picker-range')
    if (!area) return
    const fields = [...area.querySelectorAll<HTMLElement>(reachable)].filter(takesFocus)
    const step = event.shiftKey ? -1 : 1
    const next = fields.at((fields.indexOf(event.target) + step) % fields.length)
    event.preventDefault()
    next?.focus()
    if (next instanceof HTMLInputElement) next.select()
  })
}
