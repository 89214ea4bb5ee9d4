import { defineModal, type RecordName } from '@/foundation/page/modals'
import type { FormItemProps } from 'ant-design-vue'

export interface NameQuestion {
  title: string
  /** That which gets the name. */
  record: RecordName
  /** The field's. */
  label: string
  placeholder?: string
  /** What is said of an empty name, if not the placeholder. */
  emptyText?: string
  /** One that is still asked for fills the field only while the user has not typed. */
  name?: string | (() => Promise<string>)
  /** Checked once there is a name. */
  rules?: FormItemProps['rules']
  /** Above the field. */
  hint?: string
  warning?: string
  width?: number
  /** The button's, if not the kit's own. */
  okText?: string
  /** False keeps it open on Escape. */
  keyboard?: boolean
  /** Spaces round the name belong to it. */
  asTyped?: boolean
  /** Does the work. While it fails, the prompt stays with what was typed. */
  save?: (name: string) => Promise<unknown>
}

/** Asks for one name, and answers it once it is saved: without surrounding spaces, unless they belong to it. */
export const namePrompt = defineModal<NameQuestion, string>(() => import('./NamePrompt.vue'))
