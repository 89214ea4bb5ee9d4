import { useTemplateRef } from 'vue'
import type { FormEvent, HandleEvents } from '../form/auth-field'
import type DynamicForm from '../form/DynamicForm.vue'

type Handlers = { submit: () => void } & Partial<Record<FormEvent, () => void>>

/**
 * Answers the buttons and links of a screen's form, whose template reference is `form`. `submit` is called
 * only when all fields are valid.
 */
export function useAuthForm(formName: string, handlers: Handlers) {
  const form = useTemplateRef<InstanceType<typeof DynamicForm>>('form')

  async function submitValid(): Promise<void> {
    try {
      await form.value?.validateFields()
    } catch (faults) {
      console.warn(`${formName}表单校验失败`, faults)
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
