import { nextTick } from 'vue'

/** By the frames that have the focus for something in them. */
const heldFor = new WeakMap<Element, HTMLElement>()

/**
 * Fields that rest while they are sent can't have the focus. Their frame has it for them, or the keys would go to the
 * page below. The function that it answers gives it back, unless something else has it by then.
 */
export function holdFocus(): () => void {
  const focused = document.activeElement
  const frame = focused
    ?.closest('.ant-modal-body, .ant-drawer-body')
    ?.closest<HTMLElement>('.ant-modal-wrap, .ant-drawer')
  if (!frame || !(focused instanceof HTMLElement)) return () => {}
  heldFor.set(frame, focused)
  frame.focus({ preventScroll: true })
  return () => {
    heldFor.delete(frame)
    if (document.activeElement === frame) focused.focus()
  }
}

/**
 * For what is about to open. The function that it answers gives the focus back to what has it now, if its end would
 * leave the focus nowhere: the kit forgets that where a field or button of its own has asked for the focus at once.
 */
export function returnFocusLater(): () => Promise<void> {
  const { activeElement } = document
  const opener = (activeElement && heldFor.get(activeElement)) ?? activeElement
  return async () => {
    await nextTick()
    const isNowhere = [document.body, activeElement].includes(document.activeElement)
    if (isNowhere && opener instanceof HTMLElement) opener.focus()
  }
}
