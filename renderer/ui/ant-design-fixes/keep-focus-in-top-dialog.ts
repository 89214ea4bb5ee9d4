// Keeps the focus in the topmost dialog. Ant Design Vue focuses a dialog only after it has faded in. If a
// second dialog has opened above the first one by then, the second one would lose the focus.
import { useEventListener } from '@vueuse/core'

export function keepFocusInTopDialog(): void {
  useEventListener(document, 'focusin', ({ target, relatedTarget }) => {
    if (!(target instanceof Element && relatedTarget instanceof HTMLElement)) return
    const dialog = relatedTarget.closest('[role=dialog]')
    const isAbove = dialog && target.compareDocumentPosition(dialog) === Node.DOCUMENT_POSITION_FOLLOWING
    if (isAbove && target.matches('.ant-modal > [tabindex]')) relatedTarget.focus()
  })
}
