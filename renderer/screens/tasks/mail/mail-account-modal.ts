import type { MailAccount } from '@/api/console/task-mail'
import { defineModal } from '@/ui'

/**
 * Edits a mail account, or creates a new one if `data` is missing. Resolves to true if the account was saved.
 */
export const mailAccountModal = defineModal<{ data?: MailAccount }, true>(
  () => import('./MailAccountModal.vue'),
)
