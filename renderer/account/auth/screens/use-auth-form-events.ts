import { useTemplateRef } from 'vue'
import type { FormEvent, HandleEvents } from '../form/auth-field'
import type DynamicForm from '../form/DynamicForm.vue'

type Handlers = { submit: () => void } & Partial<Record<FormEvent, () => void>>

/**
 * Reacts to the buttons and links of a form. The calling component must give the form the template reference
 * `form`. The handler `submit` is called only if all fields are valid.
 */
export function useAuthFormEvents(formNameInLog: string, handlers: Handlers) {
  const form = useTemplateRef<InstanceType<typeof DynamicForm>>('form')

  async function submitValid(): Promise<void> {
    try {
      await form.value?.validateFields()
    } catch (faults) {
      console.warn(`${formNameInLog}表单校验失败`, faults)
      return
    }
    handlers.submit()
  }

  const handleEvents: HandleEvents = (event) => {
    if (event === 'submit') void submitValid()
    else handlers[event]?.()
  }

  return { form, handleEvents }
}
