// Makes Escape close only the topmost list, menu, calendar or dialog. Ant Design Vue would also close the
// dialog below, and the user would lose the values typed there.
import { useEventListener } from '@vueuse/core'

const DIALOG_OR_DRAWER = '.ant-modal, .ant-drawer-content'
/**
 * Matches fields and buttons whose list, menu or popup is open. Date fields are missing, because Ant Design
 * Vue doesn't mark them with a class when their calendar is open.
 */
const WITH_OPEN_POPUP = '.ant-select-open, .ant-dropdown-open, .ant-popover-open'
const CALENDAR = '.ant-picker-dropdown:not([class*="-leave"])'

const lastVisible = (selector: string) =>
  [...document.querySelectorAll(selector)].findLast((element) => element.checkVisibility())

const hasOpenPopup = (field: Element) =>
  field.closest(WITH_OPEN_POPUP) || (field.closest('.ant-picker') && lastVisible(CALENDAR))

export function closeOnlyInnermostOnEscape(): void {
  /**
   * If no element has the focus, for instance because the focused button was removed, the dialog doesn't
   * receive the Escape key. So this function sends the key to the topmost dialog or drawer.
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
    // Let the focused field receive the key first, for instance to close its list. Then stop the key event at
    // the dialog or drawer, which would otherwise close, too.
    dialog.addEventListener(
      'keydown',
      (receivedEvent) => receivedEvent === event && receivedEvent.stopPropagation(),
      { once: true },
    )
  }
  useEventListener(document, 'keydown', [sendEscapeToTopDialog, keepEscapeFromDialog], { capture: true })
}
