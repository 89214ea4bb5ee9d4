import { DRAFT_CHAT } from '@common/windows'
import { workOwner } from '@/account/work-owner'
import { t } from '@/foundation/i18n/i18n'
import { windowManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { getChatWindowOptions } from './run-windows'

const OWNER_KEY = 'draftChatOwner'

export function openDraftChatWindow(): Promise<unknown> {
  storage.set(OWNER_KEY, workOwner.id() ?? '', 'sessionStorage')
  const options = getChatWindowOptions({ draft: '1', max_turns: '20', title: t('aiDraft.windowTitle') })
  return windowManager.createWindow({ ...options, label: DRAFT_CHAT })
}

/**
 * Closes the chat window in which a language model proposes actions, if another user has opened it. The
 * window stays open when the session expires, and somebody else may sign in afterwards.
 */
export function closeDraftChatOfOtherUser(): void {
  if (storage.get(OWNER_KEY, 'sessionStorage') !== workOwner.id()) windowManager.closeWindow(DRAFT_CHAT)
}
