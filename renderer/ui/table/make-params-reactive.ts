import { shallowReactive, shallowRef } from 'vue'

/**
 * Makes `option.params` reactive, even if `option` is a plain object. So the search fields display the new
 * values when a page changes `params`.
 */
export function makeParamsReactive(option: { params?: object }): void {
  const observed = (params?: object) => params && shallowReactive(params)
  const current = shallowRef(observed(option.params))
  Object.defineProperty(option, 'params', {
    configurable: true,
    enumerable: true,
    get: () => current.value,
    set: (params?: object) => (current.value = observed(params)),
  })
}
