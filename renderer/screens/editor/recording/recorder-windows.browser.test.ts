import { expect, onTestFinished, test, vi } from 'vitest'
import { windowManager } from '@/foundation/platform/platform'
import { runRecorder } from './recorder-windows'

test("a recorder that gives way to a newer one leaves the newer one's menu open", async () => {
  const closings: (() => void)[] = []
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  vi.spyOn(windowManager, 'createWindow').mockImplementation(async (_options, onClose) =>
    onClose ? closings.push(onClose) : 0,
  )
  const showWindow = vi.spyOn(windowManager, 'showWindow').mockResolvedValue()
  onTestFinished(() => void vi.restoreAllMocks())

  const first = runRecorder()
  const second = runRecorder()
  closeWindow.mockClear()
  closings[0]?.()
  await first
  expect([closeWindow.mock.calls, showWindow.mock.calls]).toEqual([[], []])
  closings[1]?.()
  await second
  expect(closeWindow.mock.calls).toEqual([['record-menu']])
  expect(showWindow).toHaveBeenCalledOnce()
})
