import type { SmartCompPickMessage } from '@common/window-messages'
import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { installFakePicker } from '@/automation/picking/fake-picker'
import { eventBus_default } from '@/foundation/page/event-bus'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { getPickToolbarPosition } from './pick-toolbar-position'
import { useSmartCompPickStore } from './smart-pick-store'

test.each([
  ['with room below', { y: 100, right: 500, bottom: 130 }, 1, { x: 340, y: 130 }],
  ['at twice the pixels', { y: 700, right: 500, bottom: 730 }, 2, { x: 180, y: 620 }],
  ['beyond the corner', { y: 900, right: 1100, bottom: 950 }, 1, { x: 840, y: 760 }],
  ['at the top left', { y: 10, right: 50, bottom: 30 }, 1, { x: 0, y: 30 }],
])('the toolbar finds its place %s', (_, rect, ratio, place) => {
  expect(getPickToolbarPosition({ rect, win_rect: { y: 0, right: 1000, bottom: 800 } }, ratio)).toEqual(place)
})

async function startPick() {
  setActivePinia(createPinia())
  onTestFinished(() => void vi.restoreAllMocks())
  const picker = installFakePicker()
  const shown = vi.spyOn(windowManager, 'showWindow').mockResolvedValue()
  const made = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(1)
  const told = vi.spyOn(windowManager, 'emitTo').mockResolvedValue(true)
  vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  const listenEvent = vi.spyOn(utilsManager, 'listenEvent')
  const store = useSmartCompPickStore()
  return {
    picker,
    store,
    shown,
    told,
    picked: store.startPick(),
    closeMenu: made.mock.calls[0]?.[1],
    menuSays: (type: SmartCompPickMessage['smart-comp-pick-menu']['type']) =>
      listenEvent.mock.calls[0]?.[1]({ from: 'smart-comp-pick-menu', target: 'main', type, data: '' }),
    socket: await picker.waitForRequest(),
  }
}

test('a lost connection ends the pick and brings the window back', async () => {
  const { socket, store, shown, picked } = await startPick()
  socket.close()
  expect(await picked).toBeUndefined()
  expect([store.isPicking, shown.mock.calls.length]).toEqual([false, 1])
})

test('a pick ends with the session, with the window back for the sign-in', async () => {
  const { socket, shown, told, picked } = await startPick()
  socket.pick({ app: 'Chrome', type: 'web', path: {} })
  eventBus_default.$emit('signingInAgain')
  expect(await picked).toBeUndefined()
  expect([shown.mock.calls.length, told.mock.lastCall?.[0].type]).toEqual([1, 'hide-menu'])
})

test('a desktop element keeps the pick open until its toolbar, which may load late, is closed', async () => {
  const { socket, store, told, picked, closeMenu, menuSays } = await startPick()
  socket.pick({ app: 'Notes', type: 'uia', path: [] })
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(told).not.toHaveBeenCalled()
  menuSays('listening')
  await expect.poll(() => told.mock.lastCall?.[0].type).toBe('show-error-dialog')
  expect(store.isPicking).toBe(true)
  closeMenu?.()
  expect(await picked).toBeUndefined()
})

test('the picker hears of a cancelled pick before that ends', async () => {
  const { socket, picked, menuSays } = await startPick()
  socket.pick({ app: 'Chrome', type: 'web', path: {} })
  const send = vi.spyOn(WebSocket.prototype, 'send')
  menuSays('cancel')
  menuSays('cancel')
  expect(await picked).toBeUndefined()
  expect(send.mock.calls).toEqual([[expect.stringContaining('SMART_COMPONENT_CANCEL')]])
})
