import type { FormItem, FormValue } from '@/api/console/atoms'
import { inject, provide, type InjectionKey } from 'vue'

/** What a form tells the controls that look beyond their own parameter. */
interface FormContext {
  /** The atom whose parameters are shown. */
  atom(): { id?: string; key: string; inputList: FormItem[] }
  /** Sets other parameters than a control's own. */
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
