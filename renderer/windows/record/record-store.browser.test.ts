import { createPinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { installFakePicker } from '@/automation/picking/fake-picker'
import type { RecordAction } from '@/automation/picking/record-actions'
import { windowManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { useRecordStore } from './record-store'

afterEach(() => vi.restoreAllMocks())

async function listening() {
  const picker = installFakePicker()
  const toast = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  const store = useRecordStore(createPinia())
  store.connect()
  const choose = (data: RecordAction) => store.onMenu({ type: 'click-action', data })
  return { store, picker, toast, choose, socket: await picker.waitForRequest() }
}

test('a choice gets the next element, whatever else the picker says before', async () => {
  const { store, toast, choose, socket } = await listening()
  socket.reply({ key: 'record_start', data: { state: 'ready' } })
  choose('input')
  socket.reply({ key: 'cancel', data: '' })
  socket.reply({ key: 'error', data: '', err_msg: 'Busy' })
  socket.reply({ key: 'success', data: { state: 'ready' } })
  socket.pick({ path: { tag: 'input' } })
  choose('click-left')
  socket.pick({ path: [{ tag_name: 'Window' }, { tag_name: 'Button' }] })
  choose('click-right')
  socket.pick({ path: {} })
  choose('mouse-move')
  socket.reply({ key: 'record_success', data: 'no JSON' })
  socket.pick({ path: { tag: 'unasked' } })
  expect(store.list.map(({ action, name }) => [action, name])).toEqual([
    ['input', 'input'],
    ['click-left', 'Button'],
    ['click-right', 'Unknown tag'],
    ['mouse-move', undefined],
  ])
  expect([store.isRecording, toast.mock.calls]).toEqual([true, []])
})

test.each([
  ['without data', { key: 'record_success', data: '' }],
  ['not at all', undefined],
])('a choice that is answered %s leaves the next one its own element', async (_, answer) => {
  const { store, choose, socket } = await listening()
  choose('input')
  if (answer) socket.reply(answer)
  choose('click-left')
  socket.pick({ path: { tag: 'button' } })
  expect(store.list).toMatchObject([{ action: 'click-left', name: 'button' }])
})

test('recording is off when the picker has gone', async () => {
  const { store, toast, socket } = await listening()
  store.toggleRecord()
  expect(store.isRecording).toBe(true)
  socket.close()
  expect(store.isRecording).toBe(false)
  expect(toast).toHaveBeenCalledOnce()
})

test.each([
  ['the engine broke down', 'gone'],
  // This happens if the user has clicked "Done" while no robot was being edited.
  ['the recording was ended', 'ended'],
])('the next start connects again after %s', async (_, state) => {
  const { store, picker, choose, socket } = await listening()
  choose('input')
  socket.pick({ path: { tag: 'input' } })
  if (state === 'gone') socket.close()
  else store.stopRecord()
  store.toggleRecord()
  const successor = await picker.waitForRequest()
  expect(successor.request).toMatchObject({ record_action: 'RECORD_START' })
  successor.reply({ key: 'record_start' })
  expect([store.isRecording, store.list.length]).toEqual([true, 1])
})

test('a recorder whose steps nobody has taken can go on', async () => {
  const { store, picker } = await listening()
  store.stopRecord()
  store.toggleRecord()
  expect((await picker.waitForRequest()).request).toMatchObject({ record_action: 'RECORD_START' })
})

test('what was pressed last counts while the connection is still opening', async () => {
  for (const presses of [1, 2]) {
    const { store, picker, socket } = await listening()
    socket.close()
    for (let press = 0; press < presses; press++) store.toggleRecord()
    const { request } = await picker.waitForRequest()
    expect([store.isRecording, request?.record_action]).toEqual(
      presses === 1 ? [true, 'RECORD_START'] : [false, 'RECORD_LISTENING'],
    )
  }
})

test('the last hundred changes can be undone', async () => {
  const { store, choose, socket } = await listening()
  for (let step = 0; step < 101; step++) {
    choose('input')
    socket.pick({ path: { tag: `${step}` } })
  }
  store.clear(500)
  store.clearAll()
  while (store.canUndo) store.undo()
  expect(store.list.map(({ name }) => name)).toEqual(['0', '1'])
  store.redo()
  store.clear(0)
  expect([store.list.map(({ name }) => name), store.canRedo]).toEqual([['1', '2'], false])
})

test.each([
  [{ mouse_x: 0, mouse_y: 5 }, [{ x: 0, y: 5, isWeb: true }]],
  [{ mouse_x: 1, mouse_y: 5, domain: 'uia' }, [{ x: 1, y: 5, isWeb: false }]],
  [{ mouse_x: 1, mouse_y: null }, []],
])('the menu is shown for %j', async (pointer, places) => {
  const { socket } = await listening()
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  socket.reply({ key: 'record_automic_start', data: JSON.stringify(pointer) })
  expect(emitTo.mock.calls.map(([sent]) => sent?.data)).toEqual(places)
})
