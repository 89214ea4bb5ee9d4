// Keeps the focus in the topmost dialog, whereas Ant Design Vue focuses each dialog after it has faded in,
// even if another dialog has opened above it in the meantime.
import { useEventListener } from '@vueuse/core'

export function keepFocusInTopDialog(): void {
  useEventListener(document, 'focusin', ({ target, relatedTarget }) => {
    if (!(target instanceof Element && relatedTarget instanceof HTMLElement)) return
    const dialog = relatedTarget.closest('[role=dialog]')
    const isAbove = dialog && target.compareDocumentPosition(dialog) === Node.DOCUMENT_POSITION_FOLLOWING
    if (isAbove && target.matches('.ant-modal > [tabindex]')) relatedTarget.focus()
  })
}
