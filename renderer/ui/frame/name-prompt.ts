import { defineModal, type EditedRecord } from '@/foundation/page/modals'
import type { FormItemProps } from 'ant-design-vue'

export interface NamePromptOptions {
  title: string
  /**
   * The record that gets the name. If the user leaves with an unsaved name, it is restored when the same
   * record is named again.
   */
  record: EditedRecord
  /** Label of the text field. */
  label: string
  placeholder?: string
  /** Error message for an empty name. The default is the placeholder. */
  emptyText?: string
  /**
   * Initial name. If `name` is a function, its result is used only if the user hasn't typed anything in the
   * meantime.
   */
  name?: string | (() => Promise<string>)
  /** Additional validation rules. They are checked only if the name isn't empty. */
  rules?: FormItemProps['rules']
  /** Text above the field. */
  hint?: string
  warning?: string
  width?: number
  /** Label of the OK button. The default comes from Ant Design Vue. */
  okText?: string
  /** Whether Escape closes the prompt. The default is true. */
  keyboard?: boolean
  /** Whether spaces around the name are kept. By default, they are removed. */
  keepSpaces?: boolean
  /** Saves the name. If saving fails, the prompt stays open with the typed name. */
  save?: (name: string) => Promise<unknown>
}

/**
 * Asks the user for a name, and resolves to the name after it was saved. Spaces around the name are removed,
 * unless `keepSpaces` is true.
 */
export const namePrompt = defineModal<NamePromptOptions, string>(() => import('./NamePrompt.vue'))
