import { shallowRef, watch } from 'vue'
import { useDelayedReport } from './use-delayed-report'

/** Keeps the value of a field while the user types or drags, and reports the value after a pause. */
export function useDelayedValue<Value>(getStored: () => Value, report: (value: Value) => void) {
  const draft = shallowRef(getStored())
  const { start, flush } = useDelayedReport(() => report(draft.value))
  watch(getStored, (value) => (draft.value = value))

  function edit(value: Value): void {
    draft.value = value
    start()
  }

  return { draft, edit, flush }
}
