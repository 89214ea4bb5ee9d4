import { readonly, ref } from 'vue'

/**
 * For buttons that send a request. `whileBusy` runs the action, and ignores further calls until the action
 * has finished. `isBusy` is true during that time.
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
