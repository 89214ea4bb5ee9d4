import { shallowRef, watch } from 'vue'
import { useTypingPause } from './use-typing-pause'

/** Keeps the value of a field while the user types or drags, and reports the value after a pause. */
export function useDraft<Value>(getStored: () => Value, report: (value: Value) => void) {
  const draft = shallowRef(getStored())
  const { start, flush } = useTypingPause(() => report(draft.value))
  watch(getStored, (value) => (draft.value = value))

  function edit(value: Value): void {
    draft.value = value
    start()
  }

  return { draft, edit, flush }
}
