import { shallowReactive, shallowRef } from 'vue'

/** Lets the search fields follow a page that writes into its query or replaces it, in a plain option too. */
export function observeParams(option: { params?: object }): void {
  const observed = (params?: object) => params && shallowReactive(params)
  const current = shallowRef(observed(option.params))
  Object.defineProperty(option, 'params', {
    configurable: true,
    enumerable: true,
    get: () => current.value,
    set: (params?: object) => (current.value = observed(params)),
  })
}
