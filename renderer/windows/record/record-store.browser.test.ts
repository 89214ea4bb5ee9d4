/*
 * Tests the record store against a fake element picker. The tests connect a store, play the part
 * of the engine through the socket, and check the resulting steps, requests and menu messages. A
 * step needs two events in order, a choice in the menu and then an element from the picker, so
 * several tests vary what happens between the two. Others cover lost connections, undoing and the
 * position of the menu.
 */
import { createPinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { installFakePicker } from '@/automation/picking/fake-picker'
import type { RecordAction } from '@/automation/picking/record-actions'
import { windowManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { useRecordStore } from './record-store'

afterEach(() => vi.restoreAllMocks())

/**
 * Waits for the first request of the store, so the connection is already open when a test
 * continues. The error message is replaced by a spy, which lets the tests count the errors.
 */
async function connectRecorder() {
  const picker = installFakePicker()
  const showError = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  const store = useRecordStore(createPinia())
  store.connect()
  const chooseAction = (data: RecordAction) => store.onMenu({ type: 'click-action', data })
  return { store, picker, showError, chooseAction, socket: await picker.waitForRequest() }
}

test('the recorder adds the next picked element to the action that the user has selected', async () => {
  const { store, showError, chooseAction, socket } = await connectRecorder()
  socket.reply({ key: 'record_start', data: { state: 'ready' } })
  chooseAction('input')
  // None of these three replies brings an element, so `input` must still be pending when the
  // picked element arrives.
  socket.reply({ key: 'cancel', data: '' })
  socket.reply({ key: 'error', data: '', err_msg: 'Busy' })
  socket.reply({ key: 'success', data: { state: 'ready' } })
  socket.pick({ path: { tag: 'input' } })
  chooseAction('click-left')
  // For a list of elements, the last one gives the step its name, so this step is called `Button`.
  socket.pick({ path: [{ tag_name: 'Window' }, { tag_name: 'Button' }] })
  chooseAction('click-right')
  socket.pick({ path: {} })
  chooseAction('mouse-move')
  // Data that can't be parsed still completes the pending action, but the step gets no name. The
  // next element, `unasked`, therefore finds no pending action and adds nothing.
  socket.reply({ key: 'record_success', data: 'no JSON' })
  socket.pick({ path: { tag: 'unasked' } })
  expect(store.list.map(({ action, name }) => [action, name])).toEqual([
    ['input', 'input'],
    ['click-left', 'Button'],
    ['click-right', 'Unknown tag'],
    ['mouse-move', undefined],
  ])
  expect([store.isRecording, showError.mock.calls]).toEqual([true, []])
})

test.each([
  ['an empty reply', { key: 'record_success', data: '' }],
  ['no reply', undefined],
])(
  "if the element picker sends no element for an action, the recorder doesn't save this action: %s",
  async (_, answer) => {
    const { store, chooseAction, socket } = await connectRecorder()
    chooseAction('input')
    if (answer) socket.reply(answer)
    // This choice replaces the pending `input`, so the element that follows completes the click
    // and no step for `input` is left.
    chooseAction('click-left')
    socket.pick({ path: { tag: 'button' } })
    expect(store.list).toMatchObject([{ action: 'click-left', name: 'button' }])
  },
)

test('if the connection to the element picker is lost, the recorder stops and shows an error', async () => {
  const { store, showError, socket } = await connectRecorder()
  // The click alone turns the recording on, without a reply from the engine. Losing the connection
  // in this state must show the error.
  store.toggleRecord()
  expect(store.isRecording).toBe(true)
  socket.close()
  expect(store.isRecording).toBe(false)
  expect(showError).toHaveBeenCalledOnce()
})

test.each([
  ['a lost connection', 'gone'],
  // This happens if the user has clicked "Done" while no robot was being edited.
  ['the end of the recording', 'ended'],
])(
  'if the user starts recording again after %s, the recorder reconnects and keeps its steps',
  async (_, state) => {
    const { store, picker, chooseAction, socket } = await connectRecorder()
    chooseAction('input')
    socket.pick({ path: { tag: 'input' } })
    if (state === 'gone') socket.close()
    else store.stopRecord()
    // In both cases the store has no connection any more, so this click turns the recording on and
    // connects again. Once the connection is open, RECORD_LISTENING is sent, followed by
    // RECORD_START.
    store.toggleRecord()
    const newSocket = await picker.waitForRequest()
    expect(newSocket.request).toMatchObject({ record_action: 'RECORD_START' })
    newSocket.reply({ key: 'record_start' })
    expect([store.isRecording, store.list.length]).toEqual([true, 1])
  },
)

test('if the user continues a finished recording, the recorder sends the request RECORD_START', async () => {
  const { store, picker } = await connectRecorder()
  // This closes the connection, so the next click can't send its request at once. The request
  // follows when the new connection is open.
  store.stopRecord()
  store.toggleRecord()
  expect((await picker.waitForRequest()).request).toMatchObject({ record_action: 'RECORD_START' })
})

test('if the user clicks Record twice before the connection is open, the recording stays off', async () => {
  for (const clickCount of [1, 2]) {
    const { store, picker, socket } = await connectRecorder()
    // Without a connection, the clicks fall into the time before a new one opens. After one click
    // the recording is on, so RECORD_START is the last request. After two clicks it is off again,
    // and the last request is RECORD_LISTENING.
    socket.close()
    for (let click = 0; click < clickCount; click++) store.toggleRecord()
    const { request } = await picker.waitForRequest()
    expect([store.isRecording, request?.record_action]).toEqual(
      clickCount === 1 ? [true, 'RECORD_START'] : [false, 'RECORD_LISTENING'],
    )
  }
})

test('the user can undo the last 100 changes of a recording', async () => {
  const { store, chooseAction, socket } = await connectRecorder()
  for (let step = 0; step < 101; step++) {
    chooseAction('input')
    socket.pick({ path: { tag: `${step}` } })
  }
  // There is no step 500, so the list keeps its length and the history gets no entry.
  store.clear(500)
  // The 101 added steps and this call make 102 changes. Undoing the last 100 leads back to the
  // list after the second change, which holds the steps 0 and 1.
  store.clearAll()
  while (store.canUndo) store.undo()
  expect(store.list.map(({ name }) => name)).toEqual(['0', '1'])
  store.redo()
  // Redoing has brought back step 2. Removing step 0 is a new change, which discards everything
  // that could still be redone.
  store.clear(0)
  expect([store.list.map(({ name }) => name), store.canRedo]).toEqual([['1', '2'], false])
})

// A coordinate of 0 is valid, but null is not. Without a domain, the element counts as part of a
// web page.
test.each([
  [{ mouse_x: 0, mouse_y: 5 }, [{ x: 0, y: 5, isWeb: true }]],
  [{ mouse_x: 1, mouse_y: 5, domain: 'uia' }, [{ x: 1, y: 5, isWeb: false }]],
  [{ mouse_x: 1, mouse_y: null }, []],
])(
  'the recorder menu is shown only if the mouse position has both coordinates: %j',
  async (mouse, positions) => {
    const { socket } = await connectRecorder()
    // The spy starts after the connection is set up, so it sees only what the mouse position
    // triggers.
    const emitTo = vi.spyOn(windowManager, 'emitTo')
    socket.reply({ key: 'record_automic_start', data: JSON.stringify(mouse) })
    expect(emitTo.mock.calls.map(([sent]) => sent?.data)).toEqual(positions)
  },
)
