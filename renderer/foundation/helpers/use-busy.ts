import { readonly, ref } from 'vue'

/**
 * Prevents a request from being sent twice if the user clicks a button again. `whileBusy` runs an action, and
 * ignores further calls until this action has finished. `isBusy` is true during that time.
 */
export function useBusy() {
  const isBusy = ref(false)

  async function whileBusy<Result>(action: () => Promise<Result>): Promise<Result | undefined> {
    if (isBusy.value) return undefined
    isBusy.value = true
    try {
      return await action()
    } finally {
      isBusy.value = false
    }
  }

  return { isBusy: readonly(isBusy), whileBusy }
}
