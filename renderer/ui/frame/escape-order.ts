import { useEventListener } from '@vueuse/core'

const FRAME = '.ant-modal, .ant-drawer-content'
/** What the kit marks while its list, menu or question is open; it marks no field with a calendar. */
const OPENER = '.ant-select-open, .ant-dropdown-open, .ant-popover-open'
const CALENDAR = '.ant-picker-dropdown:not([class*="-leave"])'

const lastShown = (selector: string) =>
  [...document.querySelectorAll(selector)].findLast((element) => element.checkVisibility())

const hasOpened = (field: Element) =>
  field.closest(OPENER) || (field.closest('.ant-picker') && lastShown(CALENDAR))

/**
 * Escape closes only the innermost thing that is open. The kit's fields close what they have opened but pass the
 * key on, which would take the dialog or drawer round them too, with all that was typed. And what is opened above
 * that gets the focus only once it has faded in.
 */
export function useEscapeOrder(): void {
  /** Without the focus, which went with a row that was deleted for instance, the key is for the frame on top. */
  function passToFrame(event: KeyboardEvent): void {
    const frame = event.key === 'Escape' && event.target === document.body && lastShown(FRAME)
    if (!frame || frame.querySelector(OPENER)) return
    event.stopPropagation()
    frame.dispatchEvent(new KeyboardEvent(event.type, event))
  }

  function keepFromFrame(event: KeyboardEvent): void {
    const { key, target } = event
    const frame = key === 'Escape' && target instanceof Element && target.closest(FRAME)
    if (!frame || (frame === lastShown(FRAME) && !hasOpened(target))) return
    // Not before: the field and what stands round it in the frame are to hear the key.
    frame.addEventListener('keydown', (heard) => heard === event && heard.stopPropagation(), { once: true })
  }
  useEventListener(document, 'keydown', [passToFrame, keepFromFrame], { capture: true })
}
