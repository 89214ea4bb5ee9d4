import type { MailAccount } from '@/api/console/task-mail'
import { defineModal } from '@/ui'

/**
 * The dialog in which the user edits a mail account, or creates one if `data` is missing. Resolves to true if
 * the account was saved.
 */
export const mailAccountModal = defineModal<{ data?: MailAccount }, true>(
  () => import('./MailAccountModal.vue'),
)
