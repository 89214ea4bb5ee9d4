import type { ContextBridge } from 'electron'

/**
 * Runs in every page. The preload script and the page share one world here, so what they hand each other is copied or
 * refused as Electron does it between the two worlds that it keeps apart.
 */
export function createContextBridge(): Pick<ContextBridge, 'executeInMainWorld'> {
  type Call = (...args: unknown[]) => unknown

  const DEPTH_LIMIT = 1000
  /** A function that comes back is the one that went over. */
  const originals = new WeakMap<Call, Call>()

  const isFunction = (value: unknown): value is Call => typeof value === 'function'
  /** Electron refuses every proxy; a page can only tell those of Vue. */
  const isProxy = (value: unknown) => value instanceof Object && Boolean(Reflect.get(value, '__v_raw'))
  const isPlain = (value: unknown): value is object =>
    Object.prototype.toString.call(value) === '[object Object]'

  function relay(original: Call): Call {
    const relayed: Call = (...args) => {
      const copies = args.map((argument) => copy(argument))
      let answer: unknown
      try {
        answer = original(...copies)
      } catch (error) {
        throw new Error(error instanceof Error ? error.message : 'An unknown exception occurred.')
      }
      return copy(answer)
    }
    originals.set(relayed, original)
    return relayed
  }

  function copy(value: unknown, depth = 0): unknown {
    if (depth > DEPTH_LIMIT) throw new TypeError('Electron contextBridge recursion depth exceeded.')
    if (isFunction(value)) return originals.get(value) ?? relay(value)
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
    // Of a class instance only its own properties are left.
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, copy(item, depth + 1)]))
  }

  return {
    executeInMainWorld({ func, args = [] }) {
      // Only its source goes over: it can use nothing that stands round it.
      const run: Call = new Function(`return (${func})`)()
      return copy(run(...args.map((argument) => copy(argument))))
    },
  }
}
