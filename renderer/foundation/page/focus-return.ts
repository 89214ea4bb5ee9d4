import { nextTick } from 'vue'

/**
 * For what is about to open. The function that it answers gives the focus back to what has it now, if its end would
 * leave the focus nowhere: the kit forgets that where a field or button of its own has asked for the focus at once.
 */
export function returnFocusLater(): () => Promise<void> {
  const opener = document.activeElement
  return async () => {
    await nextTick()
    if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus()
  }
}
