import { createSharedComposable, useMousePressed } from '@vueuse/core'
import { computed } from 'vue'

const usePointer = createSharedComposable(() => useMousePressed({ capture: true }))

/**
 * Returns a computed value that doesn't change while a mouse button is pressed. For example, pressing a
 * button ends the input in a text field, and an error message may appear below the field. The message must
 * wait, because it would move the button away from the pointer before the click is complete.
 */
export function useStableDuringClick<Value>(getValue: () => Value) {
  const { pressed } = usePointer()
  return computed<Value>((previous) => (pressed.value && previous !== undefined ? previous : getValue()))
}
