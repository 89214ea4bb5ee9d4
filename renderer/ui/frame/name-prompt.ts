import { defineModal, type EditedRecord } from '@/foundation/page/modals'
import type { FormItemProps } from 'ant-design-vue'

export interface NamePromptOptions {
  title: string
  /**
   * Identifies what the user names, such as a robot. If the session expires before the name is saved, the
   * typed name appears again when the user opens this dialog for the same robot.
   */
  record: EditedRecord
  /** Label of the text field. */
  label: string
  placeholder?: string
  /** Error message if the user leaves the name empty. The default is the placeholder. */
  emptyText?: string
  /**
   * Initial name, or a function that loads the initial name. The loaded name is ignored if the user has
   * already typed another one.
   */
  name?: string | (() => Promise<string>)
  /**
   * Additional validation rules. If the name is empty, only rules with the trigger `blur` are checked, when
   * the user leaves the field.
   */
  rules?: FormItemProps['rules']
  /** Explanation above the text field. */
  hint?: string
  warning?: string
  width?: number
  /** Label of the OK button. The default comes from Ant Design Vue. */
  okText?: string
  /** Whether Escape closes the dialog. The default is true. */
  keyboard?: boolean
  /** Whether spaces at the beginning and end of the name are kept. By default, they are removed. */
  keepSpaces?: boolean
  /** Saves the name. If this fails, the dialog stays open with the typed name. */
  save?: (name: string) => Promise<unknown>
}

/**
 * A dialog that asks the user for a name. `namePrompt.open()` resolves to the name after it was saved, or to
 * undefined if the user cancels.
 */
export const namePrompt = defineModal<NamePromptOptions, string>(() => import('./NamePrompt.vue'))
