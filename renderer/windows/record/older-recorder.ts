import { onScopeDispose } from 'vue'
import type { RecordStep } from '@/automation/picking/record-actions'
import { windowManager } from '@/foundation/platform/platform'
import type { useRecordStore } from './record-store'

/**
 * A message between two recorder windows. A new window sends undefined to ask for the steps, and the older
 * window replies with its steps.
 */
type RecorderMessage = readonly RecordStep[] | undefined

/**
 * Takes over the steps of an older recorder window. If the session expires, the editor is closed, but its
 * recorder stays open. When a new recorder is opened, the older one sends its steps to it and closes.
 */
export function takeOverFromOlderRecorder(store: ReturnType<typeof useRecordStore>): void {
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
