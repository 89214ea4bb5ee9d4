import { computed, shallowRef } from 'vue'

/** A value that is fetched when asked. It stays in sight during a reload, and the newest question wins. */
export function loadable<Value>(fetch: () => Promise<Value>, empty: Value) {
  const state = shallowRef(empty)
  const isLoaded = shallowRef(false)
  const isLoading = shallowRef(false)
  const error = shallowRef<unknown>()
  const hasFailed = computed(() => error.value !== undefined)
  let newest: Promise<void> | undefined

  /** Never rejects: a failure is in `error`. */
  function execute(): Promise<void> {
    isLoading.value = true
    error.value = undefined
    const question: Promise<void> = fetch().then(
      (value) =>
        settle(() => {
          state.value = value
          isLoaded.value = true
        }),
      (reason: unknown) => settle(() => (error.value = reason)),
    )
    function settle(take: () => void): Promise<void> | undefined {
      if (newest !== question) return newest
      take()
      isLoading.value = false
      return undefined
    }
    return (newest = question)
  }

  /** Fetches it unless it is there or under way, and rejects when it can't be had. */
  async function ensure(): Promise<void> {
    await (newest && !error.value ? newest : execute())
    if (error.value) throw error.value
  }

  function reset(): void {
    newest = undefined
    state.value = empty
    isLoaded.value = false
    isLoading.value = false
    error.value = undefined
  }

  return { state, isLoaded, isLoading, error, hasFailed, execute, ensure, reset }
}
