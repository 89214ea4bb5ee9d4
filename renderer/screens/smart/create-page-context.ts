import { inject, provide, type InjectionKey } from 'vue'

/**
 * Creates two functions with which a page shares an object with the Vue components inside it. The page calls
 * the first function with the object, and the components get it from the second function.
 */
export function createPageContext<Context>(
  accessorName: string,
): readonly [provideContext: (context: Context) => Context, injectContext: () => Context] {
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
