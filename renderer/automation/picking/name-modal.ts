import { defineModal } from '@/ui'

interface NameQuestion {
  title: string
  label: string
  /** Also the message for an empty name. */
  placeholder: string
  name?: string
  maxLength?: number
  warning?: string
  /** While this rejects, the modal stays and keeps what was typed. */
  save?: (name: string) => Promise<unknown>
}

/** Asks for one name, and answers it trimmed. */
export const nameModal = defineModal<NameQuestion, string>(() => import('./NameModal.vue'))
