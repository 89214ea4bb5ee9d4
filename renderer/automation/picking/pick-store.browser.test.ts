/*
 * Runs the picking stores and `openDataPickWindow` against a fake `WebSocket` and a spied window
 * manager. A picker test starts a pick or check without awaiting it, waits for the request to
 * reach the fake socket, replies by hand, and then compares the result, the error messages and the
 * window moves. Moves are mostly polled, so a test doesn't depend on when exactly they happen.
 */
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
  const errorMessages: unknown[] = []
  const windowActions: string[] = []
  vi.spyOn(message, 'error').mockImplementation(
    vi.fn().mockImplementation((text) => errorMessages.push(text)),
  )
  // Only these four moves are recorded. `showWindow` isn't among them, so the return of a hidden
  // window leaves no entry in `windowActions`.
  for (const move of ['minimizeWindow', 'maximizeWindow', 'restoreWindow', 'hideWindow'] as const) {
    vi.spyOn(windowManager, move).mockImplementation(
      vi.fn().mockImplementation(() => windowActions.push(move)),
    )
  }
  // Without the removal, the port that one test stores would change the socket address in later
  // tests.
  onTestFinished(() => {
    vi.restoreAllMocks()
    localStorage.removeItem('route_port')
  })
  return { store: usePickStore(), errorMessages, windowActions, ...installFakePicker() }
}

const button = { app: 'Chrome', type: 'web' }

// A closed connection gives null, while a cancellation or an error gives undefined. Cancelling an
// element pick shows no message.
test.each([
  ['a selected element', { key: 'success', data: JSON.stringify(button) }, button, []],
  ['a cancellation', { key: 'cancel', data: null }, undefined, []],
  ['an error message', { key: 'error', data: '', err_msg: 'No page' }, undefined, ['No page']],
  ['invalid JSON', { key: 'success', data: '{"app' }, undefined, [t('pickElementFailed')]],
  ['an element without an application', { key: 'success', data: '{}' }, undefined, [t('pickElementFailed')]],
  ['a closed connection', undefined, null, []],
])(
  'if the element picker ends with %s, the minimized window is maximized again',
  async (_, reply, picked, expectedErrors) => {
    const { store, waitForRequest, errorMessages, windowActions } = setUp()
    const pick = store.startPick()
    const socket = await waitForRequest()
    // Neither of these success replies carries an element, so the pick must go on and stay busy.
    for (const data of ['', { state: 'ready' }]) socket.reply({ key: 'success', data })
    expect(store.isPicking).toBe(true)
    if (reply) socket.reply(reply)
    else socket.close()

    expect([await pick, errorMessages, store.isPicking]).toEqual([picked, expectedErrors, false])
    await expect.poll(() => windowActions).toEqual(['minimizeWindow', 'maximizeWindow'])
  },
)

test('if the session expires while the user picks an element, the minimized window is restored', async () => {
  const { store, waitForRequest, windowActions } = setUp()
  void store.startPick()
  await waitForRequest()
  eventBus_default.$emit('signingInAgain')
  await expect.poll(() => windowActions).toEqual(['minimizeWindow', 'restoreWindow'])
})

test('startPick returns null if the user starts picking another element in the meantime', async () => {
  const { store, waitForRequest } = setUp()
  const globals = [{ varName: 'city' }]
  const first = store.startPick('webpick', { mode: 'WebPick', globals })
  const firstSocket = await waitForRequest()
  // The exact match also proves that the globals aren't sent with this pick. The similar pick
  // below does send them, in `ext_data`.
  expect(firstSocket.request).toEqual({
    pick_sign: 'START',
    pick_type: 'ELEMENT',
    pick_mode: 'WebPick',
    data: '',
  })

  localStorage.setItem('route_port', '14000')
  const second = store.startPick('similar', { element: button, globals })
  // The second pick has already replaced the first, so this late element must be ignored.
  // `isPicking` stays true because it now belongs to the second pick.
  firstSocket.pick({ app: 'late' })
  expect([await first, store.isPicking]).toEqual([null, true])
  // `waitForRequest` returns the first open socket that has a request, so it finds the second one
  // only if the first has been closed.
  const socket = await waitForRequest()
  expect(socket.url).toBe('ws://127.0.0.1:14000/picker/picker')
  expect(socket.request).toMatchObject({ pick_type: 'SIMILAR', ext_data: { global: globals } })
  socket.pick(button)
  expect(await second).toEqual(button)
})

test('startCheck returns false and shows an error if the engine cancels the check of an element', async () => {
  const { store, waitForRequest, errorMessages, windowActions } = setUp()
  const check = store.startCheck('SIMILAR', '{}', { after: 'restore' })
  const socket = await waitForRequest()
  expect(socket.request).toEqual({
    pick_sign: 'VALIDATE',
    pick_type: 'ELEMENT',
    data: '{}',
    ext_data: { global: [] },
  })
  // This reply must not count as a passed check. The cancellation after it decides the result.
  socket.reply({ key: 'success', data: { state: 'ready' } })
  socket.reply({ key: 'cancel' })
  expect([await check, errorMessages]).toEqual([false, [t('rpaPickerUnavailable')]])
  await expect.poll(() => windowActions).toEqual(['minimizeWindow', 'restoreWindow'])
})

test('startMousePick accepts mouse coordinates as numbers and as strings', async () => {
  const { store, waitForRequest } = setUp()
  // Zero and negative numbers are valid coordinates. Strings must come back as strings, because
  // `toEqual` doesn't take '0' for 0.
  for (const point of [
    { x: 0, y: -5 },
    { x: '0', y: '5' },
  ]) {
    const pick = store.startMousePick()
    ;(await waitForRequest()).pick({ point })
    expect(await pick).toEqual(point)
  }
})

test('if the user picks an image again, the request contains its data as doubly encoded JSON', async () => {
  const { waitForRequest, errorMessages } = setUp()
  const pick = useCvPickStore().startCvPick('{"a":1}')
  const socket = await waitForRequest()
  // The image is passed as a string, so `JSON.stringify` puts quotes around the text {"a":1} and
  // escapes the two quotes inside it.
  expect([socket.url.endsWith('/cv_picker/picker'), socket.request?.data]).toEqual([true, '"{\\"a\\":1}"'])
  socket.reply({ key: 'cancel', data: '' })
  expect([await pick, errorMessages]).toEqual([undefined, [t('cvPick.cancelled')]])
})

test('if openDataPickWindow is called twice, only the first call returns the saved element', async () => {
  const { store, windowActions } = setUp()
  const create = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(2)
  // Answers each question with a cancellation, one microtask later, so that the caller has
  // received the returned handle by then.
  vi.spyOn(GlobalModal, 'confirm').mockImplementation(({ onCancel }) => {
    queueMicrotask(() => onCancel?.())
    return { destroy: vi.fn(), update: vi.fn() }
  })
  // The first call sets `isDataPicking` before it first awaits, so the second returns undefined
  // without opening or hiding a window.
  const [first, second] = [openDataPickWindow({ robotId: 'r' }), openDataPickWindow({ robotId: 'r' })]
  await expect.poll(() => windowActions).toEqual(['hideWindow'])
  // The data-scraping window contains unsaved work. So the client asks the user before it quits, but not
  // before another page opens in the main window.
  expect([await saveUnsavedWorkOrAsk('page'), await saveUnsavedWorkOrAsk('client')]).toEqual([true, false])
  expect(windowActions).toEqual(['hideWindow', 'hideWindow'])
  // The order matters: `batch-done` only stores the element, while `batch-close` removes both
  // listeners and resolves the first call. An element saved after that would be lost.
  eventBus_default.$emit('batch-done', { data: '7', value: 'Prices' })
  eventBus_default.$emit('batch-close')
  expect([await first, await second]).toEqual([{ type: 'element', data: '7', value: 'Prices' }, undefined])
  expect(await saveUnsavedWorkOrAsk('client')).toBe(true)

  // When the window can't be created, the pick ends before the step that hides the current window.
  // So the number of recorded moves stays at 2, and the cleared flag allows another attempt.
  create.mockRejectedValue(new Error('No window'))
  expect(await openDataPickWindow({ robotId: 'r' })).toBeUndefined()
  expect([store.isDataPicking, windowActions.length]).toEqual([false, 2])
})
