import { inject, provide, type InjectionKey } from 'vue'

/** Something that the page makes once a visit and offers to its panels: how to offer it, and how to reach it. */
export function pageContext<Context>(accessorName: string) {
  const key: InjectionKey<Context> = Symbol(accessorName)

  function offer(context: Context): Context {
    provide(key, context)
    return context
  }

  function reach(): Context {
    const context = inject(key, undefined)
    if (!context) throw new Error(`${accessorName} must be used within SmartComponent Index component`)
    return context
  }

  return [offer, reach] as const
}
