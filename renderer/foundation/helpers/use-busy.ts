import { readonly, ref } from 'vue'

/** For a button that sends: busy from the first click to the answer, and deaf to further clicks meanwhile. */
export function useBusy() {
  const isBusy = ref(false)

  async function whileBusy<Answer>(action: () => Promise<Answer>): Promise<Answer | undefined> {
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
