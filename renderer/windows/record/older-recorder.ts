import { onScopeDispose } from 'vue'
import type { RecordStep } from '@/automation/picking/record-actions'
import { windowManager } from '@/foundation/platform/platform'
import type { useRecordStore } from './record-store'

/**
 * A message between two recorder windows. A new window sends undefined to ask for the recorded steps, and the
 * older window replies with its steps.
 */
type RecorderMessage = readonly RecordStep[] | undefined

/**
 * Takes over the recorded steps of an older recorder window, and closes the older window. There can be an
 * older window, because the recorder stays open when the session expires and the editor is closed.
 */
export function takeOverStepsOfOlderRecorder(store: ReturnType<typeof useRecordStore>): void {
  const recorders = new BroadcastChannel('recorders')
  const sendToRecorders = (message: RecorderMessage) => recorders.postMessage(message)
  recorders.addEventListener('message', ({ data: steps }: MessageEvent<RecorderMessage>) => {
    if (steps) return store.takeOver(steps)
    sendToRecorders(store.list)
    store.stopRecord()
    windowManager.closeWindow()
  })
  onScopeDispose(() => recorders.close())
  sendToRecorders(undefined)
}
