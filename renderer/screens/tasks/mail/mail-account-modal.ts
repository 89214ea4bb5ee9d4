import type { MailAccount } from '@/api/console/task-mail'
import { defineModal } from '@/ui'

/** Without `data`, a new account. Answers true once it is saved. */
export const mailAccountModal = defineModal<{ data?: MailAccount }, true>(
  () => import('./MailAccountModal.vue'),
)
