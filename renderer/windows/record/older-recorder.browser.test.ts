import { createPinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { windowManager } from '@/foundation/platform/platform'
import { takeOverStepsOfOlderRecorder } from './older-recorder'
import { useRecordStore } from './record-store'

test('a recorder that is still open hands its steps to the next one, and closes', async () => {
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const [former, next] = [useRecordStore(createPinia()), useRecordStore(createPinia())]

  scope.run(() => takeOverStepsOfOlderRecorder(former))
  former.takeOver([{ action: 'input', name: 'a' }])
  scope.run(() => takeOverStepsOfOlderRecorder(next))
  await expect.poll(() => next.list).toEqual([{ action: 'input', name: 'a' }])
  expect(closeWindow.mock.calls).toEqual([[]])
})
