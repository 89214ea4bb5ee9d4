import { defineModal, type FormItemProps } from '@/ui'

export interface NamePromptProps {
  title: string
  /** The field's label. */
  name: string
  /** A function's answer fills the field only while the user has not typed. */
  defaultName?: string | (() => string | Promise<string>)
  /** Checked after "required". */
  rules?: FormItemProps['rules']
  /** Does the work. While it fails, the prompt stays with what was typed. */
  onConfirm: (name: string) => Promise<unknown>
}

/** Answers the name once `onConfirm` has succeeded with it. */
export const newProjectModal = defineModal<NamePromptProps, string>(() => import('./NewProjectModal.vue'))
