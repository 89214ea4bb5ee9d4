import { createSharedComposable, useMousePressed } from '@vueuse/core'
import { computed } from 'vue'

const usePointer = createSharedComposable(() => useMousePressed({ capture: true }))

/**
 * A value that stands still while the mouse button is down. Pressing a button ends the typing in the field above
 * it; a line that then came or went under that field would move the button away from the click.
 */
export function useSteady<Value>(current: () => Value) {
  const { pressed } = usePointer()
  return computed<Value>((former) => (pressed.value && former !== undefined ? former : current()))
}
