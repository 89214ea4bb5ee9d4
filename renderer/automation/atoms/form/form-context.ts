import type { FormItem, FormValue } from '@/api/console/atoms'
import { inject, provide, type InjectionKey } from 'vue'

/** What the form for the parameters of an action provides to all controls inside this form. */
interface FormContext {
  /** Returns the action whose parameters the form shows. */
  atom(): { id?: string; key: string; inputList: FormItem[] }
  /** Sets parameters of the action by their keys. Also works after the form was closed. */
  setValues?(values: Record<string, FormValue>): void
  /** True if the text fields of the form are read-only, as in a preview. */
  disabled?: boolean
}

const contextKey: InjectionKey<FormContext> = Symbol('atom form')

export const provideFormContext = (context: FormContext): void => provide(contextKey, context)

export function useFormContext(): FormContext & { input(key?: string): FormItem | undefined } {
  const context = inject<FormContext>(contextKey, { atom: () => ({ key: '', inputList: [] }) })
  return { ...context, input: (key?: string) => context.atom().inputList.find((item) => item.key === key) }
}

/**
 * Returns a function that stores a value that arrives late, for example after the user has closed a dialog.
 * The form may have been closed in the meantime, and a removed Vue component can't emit events. So the
 * function calls `setValues` if the form provides it, and emits an event otherwise.
 */
export function useParameterSetter<Value extends FormValue>(
  emit: (event: 'refresh', value: Value) => void,
): (parameter: FormItem, value: Value) => void {
  const { setValues } = useFormContext()
  return ({ key }: FormItem, value: Value) =>
    setValues ? setValues({ [key]: value }) : emit('refresh', value)
}
