import { expect, onTestFinished, test, vi } from 'vitest'
import { windowManager } from '@/foundation/platform/platform'
import { runRecorder } from './recorder-windows'

test("if the recorder is restarted, closing its old window doesn't close the new floating menu", async () => {
  const closeCallbacks: (() => void)[] = []
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  vi.spyOn(windowManager, 'createWindow').mockImplementation(async (_options, onClose) =>
    onClose ? closeCallbacks.push(onClose) : 0,
  )
  const showWindow = vi.spyOn(windowManager, 'showWindow').mockResolvedValue()
  onTestFinished(() => void vi.restoreAllMocks())

  const first = runRecorder()
  const second = runRecorder()
  closeWindow.mockClear()
  closeCallbacks[0]?.()
  await first
  expect([closeWindow.mock.calls, showWindow.mock.calls]).toEqual([[], []])
  closeCallbacks[1]?.()
  await second
  expect(closeWindow.mock.calls).toEqual([['record-menu']])
  expect(showWindow).toHaveBeenCalledOnce()
})
