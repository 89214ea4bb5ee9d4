import { createSharedComposable, useMousePressed } from '@vueuse/core'
import { computed, type ComputedRef } from 'vue'

const usePointer = createSharedComposable(() => useMousePressed({ capture: true }))

/**
 * Returns a computed value that doesn't change while a mouse button is pressed. Use it for error messages
 * below a text field: if a message appeared during a click, it would move the clicked button away from the
 * pointer.
 */
export function useStableDuringClick<Value>(getValue: () => Value): ComputedRef<Value> {
  const { pressed } = usePointer()
  return computed<Value>((previous) => (pressed.value && previous !== undefined ? previous : getValue()))
}
