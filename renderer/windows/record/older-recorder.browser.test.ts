/*
 * Runs two recorders in one page and lets them exchange their steps over a real broadcast channel.
 */
import { createPinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { windowManager } from '@/foundation/platform/platform'
import { takeOverStepsOfOlderRecorder } from './older-recorder'
import { useRecordStore } from './record-store'

test('if a second recorder opens, the first recorder passes on its recorded steps and closes', async () => {
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  // Each store needs its own Pinia instance. With a shared one, both calls would return the same
  // store.
  const [olderRecorder, newerRecorder] = [useRecordStore(createPinia()), useRecordStore(createPinia())]

  // The older recorder must be listening before the newer one starts, because a recorder asks for
  // steps only once, when it starts.
  scope.run(() => takeOverStepsOfOlderRecorder(olderRecorder))
  olderRecorder.takeOver([{ action: 'input', name: 'a' }])
  scope.run(() => takeOverStepsOfOlderRecorder(newerRecorder))
  await expect.poll(() => newerRecorder.list).toEqual([{ action: 'input', name: 'a' }])
  // Both recorders share this spy, so the single call shows that only one of them has closed.
  expect(closeWindow.mock.calls).toEqual([[]])
})
