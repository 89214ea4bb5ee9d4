import { onScopeDispose } from 'vue'
import type { RecordStep } from '@/automation/picking/record-actions'
import { windowManager } from '@/foundation/platform/platform'
import type { useRecordStore } from './record-store'

/** The steps of the former recorder; without them, a newer one asks for them. */
type Said = readonly RecordStep[] | undefined

/** A recorder outlives the editor that opened it, as when the session runs out. The next one takes its steps over. */
export function succeedFormerRecorder(store: ReturnType<typeof useRecordStore>): void {
  const recorders = new BroadcastChannel('recorders')
  const say = (said: Said) => recorders.postMessage(said)
  recorders.addEventListener('message', ({ data: steps }: MessageEvent<Said>) => {
    if (steps) return store.takeOver(steps)
    say(store.list)
    store.stopRecord()
    windowManager.closeWindow()
  })
  onScopeDispose(() => recorders.close())
  say(undefined)
}
