import type { ContextBridge } from 'electron'

/**
 * Imitates Electron's context bridge, which copies all values that the preload script and the page pass to
 * each other. This function copies or refuses values by the same rules. It's inserted into every page as
 * source code, so it can't access variables outside of itself.
 */
export function createContextBridge(): Pick<ContextBridge, 'executeInMainWorld'> {
  type AnyFunction = (...args: unknown[]) => unknown

  const DEPTH_LIMIT = 1000
  /**
   * Maps each function that `wrapFunction` has returned to the original function. If the page returns a
   * function that it got from the preload script, the preload script gets its original function back. The
   * same applies in the other direction.
   */
  const originals = new WeakMap<AnyFunction, AnyFunction>()

  const isFunction = (value: unknown): value is AnyFunction => typeof value === 'function'
  /**
   * Whether a value is a proxy, which Electron refuses to copy. Only proxies of Vue are recognised, because
   * JavaScript has no function that recognises all proxies.
   */
  const isProxy = (value: unknown) => value instanceof Object && Boolean(Reflect.get(value, '__v_raw'))
  const isPlain = (value: unknown): value is object =>
    Object.prototype.toString.call(value) === '[object Object]'

  function wrapFunction(original: AnyFunction): AnyFunction {
    const wrapped: AnyFunction = (...args) => {
      const copies = args.map((argument) => copy(argument))
      let returned: unknown
      try {
        returned = original(...copies)
      } catch (error) {
        throw new Error(error instanceof Error ? error.message : 'An unknown exception occurred.')
      }
      return copy(returned)
    }
    originals.set(wrapped, original)
    return wrapped
  }

  function copy(value: unknown, depth = 0): unknown {
    if (depth > DEPTH_LIMIT) throw new TypeError('Electron contextBridge recursion depth exceeded.')
    if (isFunction(value)) return originals.get(value) ?? wrapFunction(value)
    if (isProxy(value)) throw new Error('An object could not be cloned.')
    if (value instanceof Error) return new Error(value.message)
    if (value instanceof Element || value instanceof Blob) return value
    if (value instanceof Promise) {
      return value.then(
        (result) => copy(result),
        (reason) => Promise.reject(copy(reason)),
      )
    }
    if (Array.isArray(value)) return value.map((item) => copy(item, depth + 1))
    if (!isPlain(value)) return structuredClone(value)
    // Copy only the object's own properties, not the methods of its class.
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, copy(item, depth + 1)]))
  }

  return {
    executeInMainWorld({ func, args = [] }) {
      // Create the function again from its source code, as Electron does. The new function can't access
      // variables outside of itself.
      const run: AnyFunction = new Function(`return (${func})`)()
      return copy(run(...args.map((argument) => copy(argument))))
    },
  }
}
