import { inject, provide, type InjectionKey } from 'vue'

/**
 * Creates two functions with which a page shares an object with the components inside it. The first function
 * provides the object. The components get the object from the second function, which throws an error outside
 * the page.
 */
export function createPageContext<Context>(accessorName: string) {
  const key: InjectionKey<Context> = Symbol(accessorName)

  function provideContext(context: Context): Context {
    provide(key, context)
    return context
  }

  function injectContext(): Context {
    const context = inject(key, undefined)
    if (!context) throw new Error(`${accessorName} must be used within SmartComponent Index component`)
    return context
  }

  return [provideContext, injectContext] as const
}
