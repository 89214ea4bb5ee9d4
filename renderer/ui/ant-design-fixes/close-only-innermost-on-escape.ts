// Makes Escape close only the innermost open list, menu, calendar or dialog, whereas Ant Design Vue also
// closes the dialog around it, and all typed values are lost. While a new dialog fades in, Escape must not
// close the dialog below it either: Ant Design Vue focuses the new dialog only afterwards.
import { useEventListener } from '@vueuse/core'

const DIALOG_OR_DRAWER = '.ant-modal, .ant-drawer-content'
/**
 * Ant Design Vue gives these classes to a field or button while its list, menu or popup is open. Date fields
 * get no such class.
 */
const WITH_OPEN_POPUP = '.ant-select-open, .ant-dropdown-open, .ant-popover-open'
const CALENDAR = '.ant-picker-dropdown:not([class*="-leave"])'

const lastVisible = (selector: string) =>
  [...document.querySelectorAll(selector)].findLast((element) => element.checkVisibility())

const hasOpenPopup = (field: Element) =>
  field.closest(WITH_OPEN_POPUP) || (field.closest('.ant-picker') && lastVisible(CALENDAR))

export function closeOnlyInnermostOnEscape(): void {
  /**
   * If no element has the focus, for instance because its row was deleted, sends Escape to the topmost dialog
   * or drawer.
   */
  function sendEscapeToTopDialog(event: KeyboardEvent): void {
    const dialog = event.key === 'Escape' && event.target === document.body && lastVisible(DIALOG_OR_DRAWER)
    if (!dialog || dialog.querySelector(WITH_OPEN_POPUP)) return
    event.stopPropagation()
    dialog.dispatchEvent(new KeyboardEvent(event.type, event))
  }

  function keepEscapeFromDialog(event: KeyboardEvent): void {
    const { key, target } = event
    const dialog = key === 'Escape' && target instanceof Element && target.closest(DIALOG_OR_DRAWER)
    if (!dialog || (dialog === lastVisible(DIALOG_OR_DRAWER) && !hasOpenPopup(target))) return
    // Stop the event only when it reaches the dialog or drawer: the field and the elements around it must
    // still receive the key.
    dialog.addEventListener(
      'keydown',
      (receivedEvent) => receivedEvent === event && receivedEvent.stopPropagation(),
      { once: true },
    )
  }
  useEventListener(document, 'keydown', [sendEscapeToTopDialog, keepEscapeFromDialog], { capture: true })
}
