import { computed, shallowRef } from 'vue'

/**
 * Creates a reactive value that is loaded with `fetch`. While the value is being loaded again, the previous
 * value stays available. If several requests are in progress, only the result of the newest one is used.
 */
export function createLoadableValue<Value>(fetch: () => Promise<Value>, initialValue: Value) {
  const state = shallowRef(initialValue)
  const isLoaded = shallowRef(false)
  const isLoading = shallowRef(false)
  const error = shallowRef<unknown>()
  const hasFailed = computed(() => error.value !== undefined)
  let newestRequest: Promise<void> | undefined

  /** Loads the value again. Never rejects: if the value can't be loaded, `error` contains the reason. */
  function execute(): Promise<void> {
    isLoading.value = true
    error.value = undefined
    const request: Promise<void> = fetch().then(
      (value) =>
        finish(() => {
          state.value = value
          isLoaded.value = true
        }),
      (reason: unknown) => finish(() => (error.value = reason)),
    )
    function finish(applyResult: () => void): Promise<void> | undefined {
      if (newestRequest !== request) return newestRequest
      applyResult()
      isLoading.value = false
      return undefined
    }
    return (newestRequest = request)
  }

  /**
   * Loads the value, unless it was already loaded or is being loaded. Rejects if the value can't be loaded.
   */
  async function ensureLoaded(): Promise<void> {
    await (newestRequest && !error.value ? newestRequest : execute())
    if (error.value) throw error.value
  }

  function reset(): void {
    newestRequest = undefined
    state.value = initialValue
    isLoaded.value = false
    isLoading.value = false
    error.value = undefined
  }

  return { state, isLoaded, isLoading, error, hasFailed, execute, ensureLoaded, reset }
}
