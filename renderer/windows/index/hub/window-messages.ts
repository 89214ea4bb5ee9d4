import type { WindowMessage } from '@common/window-messages'
import type { W2WMessage } from '@common/windows'
import type {} from '@/automation/picking/data-pick-window'
import { closeRecorder, showRecorderAgain } from '@/automation/picking/recorder'
import { useRunningStore } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { windowManager } from '@/foundation/platform/platform'
import type {} from '@/screens/editor/bottom-panel/library/library-tab'
import type {} from '@/screens/editor/recording/record-save'

const senders: readonly string[] = [
  'batch',
  'record',
  'userform',
  'multichat',
  'logwin',
] satisfies WindowMessage['from'][]

/**
 * Returns whether this file handles the message. Messages of all other windows are handled by the screens
 * that expect them. `from` can be trusted, because Electron's main process checks it.
 */
const isForHub = (received: W2WMessage): received is WindowMessage => senders.includes(received.from)

async function insertDraft(payload: unknown): Promise<void> {
  try {
    const { receiveAiDraftPayload } = await import('@/automation/project/editing/ai-drafts')
    await receiveAiDraftPayload(payload)
  } catch (error) {
    console.error(error)
    void message.error(t('aiDraft.insertFailed'))
  }
}

export function handleWindowMessage(received: W2WMessage): void {
  // Don't log `data`. It may contain a password that the user has entered in a form.
  console.log('w2w: ', { from: received.from, target: received.target, type: received.type })
  if (!isForHub(received)) return
  switch (received.from) {
    case 'batch':
      if (received.type === 'save' && received.data.noEmit !== 'true') {
        eventBus_default.$emit('batch-done', { data: received.data.elementId, value: received.data.name })
      }
      eventBus_default.$emit('batch-close')
      eventBus_default.$emit('get-elements')
      return void windowManager.showWindow()
    case 'record':
      if (received.type === 'save' && !eventBus_default.$emit('record-save', received.data)) {
        // No editor is open that could insert the recorded steps. For example, the session may have expired
        // during the recording.
        showRecorderAgain()
        void message.warning(t('record.openRobotFirst'))
      }
      if (received.type !== 'close') return
      closeRecorder()
      return void windowManager.showWindow()
    case 'userform':
      if (received.type === 'userFormSave') useRunningStore().sendReplyMessage(received.data)
      return
    case 'logwin':
      return useRunningStore().markRunAsStopped(received.data)
    case 'multichat':
      if (received.type === 'chatContentSave') useRunningStore().sendReplyMessage(received.data)
      if (received.type === 'aiDraftInsert') void insertDraft(received.data)
  }
}
