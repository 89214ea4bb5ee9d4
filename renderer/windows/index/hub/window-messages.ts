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

/** The shell lets a window speak under its own name alone. Others are heard by the screens that wait for them. */
const isForHub = (sent: W2WMessage): sent is WindowMessage => senders.includes(sent.from)

async function insertDraft(payload: unknown): Promise<void> {
  try {
    const { receiveAiDraftPayload } = await import('@/automation/project/editing/ai-drafts')
    await receiveAiDraftPayload(payload)
  } catch (error) {
    console.error(error)
    void message.error(t('aiDraft.insertFailed'))
  }
}

export function onWindowMessage(sent: W2WMessage): void {
  // Not its data, which may be a password typed into a form.
  console.log('w2w: ', { from: sent.from, target: sent.target, type: sent.type })
  if (!isForHub(sent)) return
  switch (sent.from) {
    case 'batch':
      if (sent.type === 'save' && sent.data.noEmit !== 'true') {
        eventBus_default.$emit('batch-done', { data: sent.data.elementId, value: sent.data.name })
      }
      eventBus_default.$emit('batch-close')
      eventBus_default.$emit('get-elements')
      return void windowManager.showWindow()
    case 'record':
      if (sent.type === 'save' && !eventBus_default.$emit('record-save', sent.data)) {
        // The editor has gone meanwhile, as when the session ran out.
        showRecorderAgain()
        void message.warning(t('record.openRobotFirst'))
      }
      if (sent.type !== 'close') return
      closeRecorder()
      return void windowManager.showWindow()
    case 'userform':
      if (sent.type === 'userFormSave') useRunningStore().sendReplyMessage(sent.data)
      return
    case 'logwin':
      return useRunningStore().noteStop(sent.data)
    case 'multichat':
      if (sent.type === 'chatContentSave') useRunningStore().sendReplyMessage(sent.data)
      if (sent.type === 'aiDraftInsert') void insertDraft(sent.data)
  }
}
