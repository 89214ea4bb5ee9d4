import { useEventListener } from '@vueuse/core'

/**
 * The keys are for the dialog on top. The kit gives each one the focus once it has faded in, also where another has
 * opened above it meanwhile.
 */
export function useFocusOrder(): void {
  useEventListener(document, 'focusin', ({ target, relatedTarget }) => {
    if (!(target instanceof Element && relatedTarget instanceof HTMLElement)) return
    const dialog = relatedTarget.closest('[role=dialog]')
    const isAbove = dialog && target.compareDocumentPosition(dialog) === Node.DOCUMENT_POSITION_FOLLOWING
    if (isAbove && target.matches('.ant-modal > [tabindex]')) relatedTarget.focus()
  })
}
