import type { FormItem, FormValue } from '@/api/console/atoms'
import { inject, provide, type InjectionKey } from 'vue'

/** What a form tells the controls that look beyond their own parameter. */
interface FormContext {
  /** The atom whose parameters are shown. */
  atom(): { id?: string; key: string; inputList: FormItem[] }
  /** Sets any of its parameters, also when the form has gone. */
  setValues?(values: Record<string, FormValue>): void
  /** Texts can't be edited. */
  disabled?: boolean
}

const contextKey: InjectionKey<FormContext> = Symbol('atom form')

export const provideFormContext = (context: FormContext) => provide(contextKey, context)

export function useFormContext() {
  const context = inject<FormContext>(contextKey, { atom: () => ({ key: '', inputList: [] }) })
  return { ...context, input: (key?: string) => context.atom().inputList.find((item) => item.key === key) }
}

/**
 * For what a dialog, a pick or a service answers: the form may have gone by then, and the events of its controls with
 * it.
 */
export function useLateValue<Value extends FormValue>(emit: (event: 'refresh', value: Value) => void) {
  const { setValues } = useFormContext()
  return ({ key }: FormItem, value: Value) =>
    setValues ? setValues({ [key]: value }) : emit('refresh', value)
}
