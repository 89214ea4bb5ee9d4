import { shallowRef, watch } from 'vue'
import { useTypingPause } from './use-typing-pause'

/** What a field shows while the user types or drags; it is reported once that pauses. */
export function useDraft<Value>(stored: () => Value, report: (value: Value) => void) {
  const draft = shallowRef(stored())
  const { start, flush } = useTypingPause(() => report(draft.value))
  watch(stored, (value) => (draft.value = value))

  function edit(value: Value): void {
    draft.value = value
    start()
  }

  return { draft, edit, flush }
}
