import type { FormItem, FormValue } from '@/api/console/atoms'
import { inject, provide, type InjectionKey } from 'vue'

/** What a parameter form provides to its controls, in addition to their own parameter. */
interface FormContext {
  /** Returns the atom whose parameters the form shows. */
  atom(): { id?: string; key: string; inputList: FormItem[] }
  /** Sets parameters of this atom by their keys. Also works after the form was closed. */
  setValues?(values: Record<string, FormValue>): void
  /** True if the text fields of the form are read-only, as in a preview. */
  disabled?: boolean
}

const contextKey: InjectionKey<FormContext> = Symbol('atom form')

export const provideFormContext = (context: FormContext) => provide(contextKey, context)

export function useFormContext() {
  const context = inject<FormContext>(contextKey, { atom: () => ({ key: '', inputList: [] }) })
  return { ...context, input: (key?: string) => context.atom().inputList.find((item) => item.key === key) }
}

/**
 * Returns a function that stores a value from a dialog, a pick or a request. By then, the form may have been
 * closed, and its controls can't emit events any more. So the function calls `setValues` of the form context,
 * if it exists, instead of emitting an event.
 */
export function useParameterSetter<Value extends FormValue>(emit: (event: 'refresh', value: Value) => void) {
  const { setValues } = useFormContext()
  return ({ key }: FormItem, value: Value) =>
    setValues ? setValues({ [key]: value }) : emit('refresh', value)
}
