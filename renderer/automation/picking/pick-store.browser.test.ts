import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { GlobalModal } from '@/foundation/page/global-modal'
import { saveUnsavedWorkOrAsk } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { useCvPickStore } from './cv-pick-store'
import { openDataPickWindow } from './data-pick-window'
import { installFakePicker } from './fake-picker'
import { usePickStore } from './pick-store'

function setUp() {
  setActivePinia(createPinia())
  const toasts: unknown[] = []
  const moves: string[] = []
  vi.spyOn(message, 'error').mockImplementation(vi.fn().mockImplementation((text) => toasts.push(text)))
  for (const move of ['minimizeWindow', 'maximizeWindow', 'restoreWindow', 'hideWindow'] as const) {
    vi.spyOn(windowManager, move).mockImplementation(vi.fn().mockImplementation(() => moves.push(move)))
  }
  onTestFinished(() => {
    vi.restoreAllMocks()
    localStorage.removeItem('route_port')
  })
  return { store: usePickStore(), toasts, moves, ...installFakePicker() }
}

const button = { app: 'Chrome', type: 'web' }

test.each([
  ['an element', { key: 'success', data: JSON.stringify(button) }, button, []],
  ['a cancel', { key: 'cancel', data: null }, undefined, []],
  ['an error', { key: 'error', data: '', err_msg: 'No page' }, undefined, ['No page']],
  ['broken JSON', { key: 'success', data: '{"app' }, undefined, [t('pickElementFailed')]],
  ['no application', { key: 'success', data: '{}' }, undefined, [t('pickElementFailed')]],
  ['a close', undefined, null, []],
])('a pick that ends with %s gives the window back', async (_, frame, picked, told) => {
  const { store, waitForRequest, toasts, moves } = setUp()
  const pick = store.startPick()
  const socket = await waitForRequest()
  for (const data of ['', { state: 'ready' }]) socket.reply({ key: 'success', data })
  expect(store.isPicking).toBe(true)
  if (frame) socket.reply(frame)
  else socket.close()

  expect([await pick, toasts, store.isPicking]).toEqual([picked, told, false])
  await expect.poll(() => moves).toEqual(['minimizeWindow', 'maximizeWindow'])
})

test('the window comes back for the sign-in when the session runs out during a pick', async () => {
  const { store, waitForRequest, moves } = setUp()
  void store.startPick()
  await waitForRequest()
  eventBus_default.$emit('signingInAgain')
  await expect.poll(() => moves).toEqual(['minimizeWindow', 'restoreWindow'])
})

test('an operation ends the one before, and connects to the port of its own time', async () => {
  const { store, waitForRequest } = setUp()
  const globals = [{ varName: 'city' }]
  const first = store.startPick('webpick', { mode: 'WebPick', globals })
  const former = await waitForRequest()
  expect(former.request).toEqual({ pick_sign: 'START', pick_type: 'ELEMENT', pick_mode: 'WebPick', data: '' })

  localStorage.setItem('route_port', '14000')
  const second = store.startPick('similar', { element: button, globals })
  former.pick({ app: 'late' })
  expect([await first, store.isPicking]).toEqual([null, true])
  const socket = await waitForRequest()
  expect(socket.url).toBe('ws://127.0.0.1:14000/picker/picker')
  expect(socket.request).toMatchObject({ pick_type: 'SIMILAR', ext_data: { global: globals } })
  socket.pick(button)
  expect(await second).toEqual(button)
})

test('a validation fails on anything but a success, and can keep the size of its window', async () => {
  const { store, waitForRequest, toasts, moves } = setUp()
  const check = store.startCheck('SIMILAR', '{}', { after: 'restore' })
  const socket = await waitForRequest()
  expect(socket.request).toEqual({
    pick_sign: 'VALIDATE',
    pick_type: 'ELEMENT',
    data: '{}',
    ext_data: { global: [] },
  })
  socket.reply({ key: 'success', data: { state: 'ready' } })
  socket.reply({ key: 'cancel' })
  expect([await check, toasts]).toEqual([false, [t('rpaPickerUnavailable')]])
  await expect.poll(() => moves).toEqual(['minimizeWindow', 'restoreWindow'])
})

test('a point may come in numbers or in texts', async () => {
  const { store, waitForRequest } = setUp()
  for (const point of [
    { x: 0, y: -5 },
    { x: '0', y: '5' },
  ]) {
    const pick = store.startMousePick()
    ;(await waitForRequest()).pick({ point })
    expect(await pick).toEqual(point)
  }
})

test('an image is picked again with its data encoded twice, and a cancel is told', async () => {
  const { waitForRequest, toasts } = setUp()
  const pick = useCvPickStore().startCvPick('{"a":1}')
  const socket = await waitForRequest()
  expect([socket.url.endsWith('/cv_picker/picker'), socket.request?.data]).toEqual([true, '"{\\"a\\":1}"'])
  socket.reply({ key: 'cancel', data: '' })
  expect([await pick, toasts]).toEqual([undefined, [t('cvPick.cancelled')]])
})

test('there is one data-scraping window, whose element goes to who opened it', async () => {
  const { store, moves } = setUp()
  const create = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(2)
  vi.spyOn(GlobalModal, 'confirm').mockImplementation(({ onCancel }) => {
    queueMicrotask(() => onCancel?.())
    return { destroy: vi.fn(), update: vi.fn() }
  })
  const [first, second] = [openDataPickWindow({ robotId: 'r' }), openDataPickWindow({ robotId: 'r' })]
  await expect.poll(() => moves).toEqual(['hideWindow'])
  // The data-scraping window contains unsaved work. So the client asks the user before it quits, but not
  // before another page opens in the main window.
  expect([await saveUnsavedWorkOrAsk('page'), await saveUnsavedWorkOrAsk('client')]).toEqual([true, false])
  expect(moves).toEqual(['hideWindow', 'hideWindow'])
  eventBus_default.$emit('batch-done', { data: '7', value: 'Prices' })
  eventBus_default.$emit('batch-close')
  expect([await first, await second]).toEqual([{ type: 'element', data: '7', value: 'Prices' }, undefined])
  expect(await saveUnsavedWorkOrAsk('client')).toBe(true)

  create.mockRejectedValue(new Error('No window'))
  expect(await openDataPickWindow({ robotId: 'r' })).toBeUndefined()
  expect([store.isDataPicking, moves.length]).toEqual([false, 2])
})
