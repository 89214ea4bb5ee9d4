/*
 * Tests the selection of a screen element from the first request until the promise of `startPick`
 * resolves, and the position of the toolbar. The local `startPick` replaces the engine by a fake
 * picker and the window functions by spies. A test then answers through `socket`, plays the
 * toolbar through `sendFromToolbar` or `closeMenu`, and awaits `picked`.
 */
import type { SmartCompPickMessage } from '@common/window-messages'
import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { installFakePicker } from '@/automation/picking/fake-picker'
import { eventBus_default } from '@/foundation/page/event-bus'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { getPickToolbarPosition } from './pick-toolbar-position'
import { useSmartCompPickStore } from './smart-pick-store'

// The expected values follow from a toolbar of 160 by 40. In the second row it takes 320 by 80,
// and 730 + 80 is more than 800, so it goes above the element: 700 - 80 = 620. In the third row,
// 940 and 860 are limited to 1000 - 160 = 840 and 800 - 40 = 760.
test.each([
  // The toolbar is usually displayed below the element.
  [{ y: 100, right: 500, bottom: 130 }, 1, { x: 340, y: 130 }],
  // The toolbar needs twice as many pixels, and doesn't fit below the element.
  [{ y: 700, right: 500, bottom: 730 }, 2, { x: 180, y: 620 }],
  // The element is outside the window.
  [{ y: 900, right: 1100, bottom: 950 }, 1, { x: 840, y: 760 }],
  // Near the upper left corner, the whole toolbar stays visible.
  [{ y: 10, right: 50, bottom: 30 }, 1, { x: 0, y: 30 }],
])(
  'if the selected element is at %j and the pixel ratio is %i, the toolbar is displayed at %j',
  (rect, ratio, position) => {
    expect(getPickToolbarPosition({ rect, win_rect: { y: 0, right: 1000, bottom: 800 } }, ratio)).toEqual(
      position,
    )
  },
)

async function startPick() {
  setActivePinia(createPinia())
  onTestFinished(() => void vi.restoreAllMocks())
  const picker = installFakePicker()
  const showWindow = vi.spyOn(windowManager, 'showWindow').mockResolvedValue()
  const createWindow = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(1)
  const emitTo = vi.spyOn(windowManager, 'emitTo').mockResolvedValue(true)
  vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  const listenEvent = vi.spyOn(utilsManager, 'listenEvent')
  const store = useSmartCompPickStore()
  // The order of these properties matters: `picked` starts the selection, and only then do the
  // window call and the picker request exist that the later properties read. `picked` stays a
  // promise inside the object, so awaiting this function doesn't wait for the end of the
  // selection.
  return {
    picker,
    store,
    showWindow,
    emitTo,
    picked: store.startPick(),
    closeMenu: createWindow.mock.calls[0]?.[1],
    // Calls the listener that the store has registered, as if the message came from the window of
    // the toolbar.
    sendFromToolbar: (type: SmartCompPickMessage['smart-comp-pick-menu']['type']) =>
      listenEvent.mock.calls[0]?.[1]({ from: 'smart-comp-pick-menu', target: 'main', type, data: '' }),
    socket: await picker.waitForRequest(),
  }
}

test('if the connection to the element picker is lost, the selection ends and the window is shown again', async () => {
  const { socket, store, showWindow, picked } = await startPick()
  socket.close()
  expect(await picked).toBeUndefined()
  // The window is shown exactly once, because `end` does nothing for a selection that is no longer
  // the current one.
  expect([store.isPicking, showWindow.mock.calls.length]).toEqual([false, 1])
})

test('if the session expires, the selection of an element is cancelled and the window is shown again', async () => {
  const { socket, showWindow, emitTo, picked } = await startPick()
  socket.pick({ app: 'Chrome', type: 'web', path: {} })
  eventBus_default.$emit('signingInAgain')
  expect(await picked).toBeUndefined()
  expect([showWindow.mock.calls.length, emitTo.mock.lastCall?.[0].type]).toEqual([1, 'hide-menu'])
})

test('if the user selects a desktop element instead of a web element, the toolbar shows an error', async () => {
  const { socket, store, emitTo, picked, closeMenu, sendFromToolbar } = await startPick()
  socket.pick({ app: 'Notes', type: 'uia', path: [] })
  // Gives the store time to process the reply. The error must be held back until the toolbar
  // reports `listening`, because it can't receive messages before.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(emitTo).not.toHaveBeenCalled()
  sendFromToolbar('listening')
  await expect.poll(() => emitTo.mock.lastCall?.[0].type).toBe('show-error-dialog')
  expect(store.isPicking).toBe(true)
  // The error leaves the selection open, so the test ends it by closing the toolbar.
  closeMenu?.()
  expect(await picked).toBeUndefined()
})

test('if the user cancels the selection of an element, the element picker receives a cancel command', async () => {
  const { socket, picked, sendFromToolbar } = await startPick()
  socket.pick({ app: 'Chrome', type: 'web', path: {} })
  // The spy is installed only now, so it doesn't record the start command. The two cancel messages
  // must lead to a single command.
  const send = vi.spyOn(WebSocket.prototype, 'send')
  sendFromToolbar('cancel')
  sendFromToolbar('cancel')
  expect(await picked).toBeUndefined()
  expect(send.mock.calls).toEqual([[expect.stringContaining('SMART_COMPONENT_CANCEL')]])
})
