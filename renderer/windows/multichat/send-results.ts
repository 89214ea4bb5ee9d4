/*
 * Passes the results of the chat to the main window: the selected answers go to the robot that
 * waits for them, and a draft goes to the editor. All messages go through one helper that turns a
 * failed delivery into `false`, so each caller decides by a boolean what happens next.
 */
import type { SubWindowReply } from '@common/run-protocol'
import type { WindowMessage } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { parseAiDraft } from '@/automation/flow/ai-draft'
import { t } from '@/foundation/i18n/i18n'
import { windowManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import type { ChatItem } from './use-chat'

const route = { from: WINDOW_NAME.MULTICHAT, target: WINDOW_NAME.MAIN }

/**
 * A rejected send counts as not delivered, so the callers need no error handling of their own.
 */
const deliver = (windowMessage: WindowMessage) => windowManager.emitTo(windowMessage).catch(() => false)

const sendAnswerToRun = (reply: SubWindowReply, data: string) =>
  deliver({ ...route, type: 'chatContentSave', data: { ...reply, data } })

/**
 * Sends the selected answers to the running robot. The window closes only if they were delivered, because
 * they aren't stored anywhere else.
 */
export async function sendTurnsAndClose(reply: SubWindowReply, selectedTurns: ChatItem[]): Promise<void> {
  if (selectedTurns.length === 0) void message.warning(t('multiChat.selectChatsToSave'))
  else if (await sendAnswerToRun(reply, JSON.stringify(selectedTurns))) windowManager.closeWindow()
  else void message.error(t('dialogForm.notDelivered'))
}

/**
 * The empty string tells the robot that there are no answers. The window closes even if this
 * message isn't delivered, because no selected answers can be lost.
 */
export async function closeWithoutSaving(reply: SubWindowReply): Promise<void> {
  await sendAnswerToRun(reply, '')
  windowManager.closeWindow()
}

export async function sendDraftToEditor(answer: string): Promise<void> {
  // Only a draft that could be parsed is sent. The window stays open in every case, so the chat
  // remains available after a rejected draft or a failed delivery.
  const draft = parseAiDraft(answer)
  if (!draft.ok) return void message.error(t(`aiDraft.reject.${draft.errorKey}`))
  const isSent = await deliver({ ...route, type: 'aiDraftInsert', data: { atoms: draft.atoms } })
  void (isSent ? message.success(t('multiChat.draft.sent')) : message.error(t('aiDraft.insertFailed')))
}
