import { FakeRunSocket } from '@/automation/run/fake-run-socket'
import { windowManager } from '@/foundation/platform/platform'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import LogWindow from './LogWindow.vue'

const closeWindow = vi.spyOn(windowManager, 'closeWindow')
const stops = page.getByRole('button', { name: 'Stop' })
const stop = stops.last()

beforeEach(() => {
  closeWindow.mockClear()
  vi.stubGlobal('WebSocket', FakeRunSocket)
  render(LogWindow, { props: { query: new URLSearchParams({ ws: 'ws://engine/log', title: 'Invoices' }) } })
  return () => vi.unstubAllGlobals()
})

test('it shows the last two lines, and goes with the end of the run', async () => {
  await expect.element(page.getByRole('log')).toHaveTextContent('Initializing...')
  const socket = FakeRunSocket.last().accept()
  for (const msg_str of ['one', 'two', 'three', undefined]) socket.sendToClient({ msg_str })
  await expect.element(page.getByRole('log')).toHaveTextContent(/^two\s*three$/)
  expect(closeWindow).not.toHaveBeenCalled()
  socket.sendToClient({ status: 'task_error' })
  expect(closeWindow).toHaveBeenCalledOnce()
})

test('without a connection, X closes it; with one, the keys that it names stop the run', async () => {
  await stops.first().click()
  expect(closeWindow).toHaveBeenCalledOnce()

  const socket = FakeRunSocket.last().accept()
  await userEvent.keyboard('{F5}')
  expect(socket.sent).toEqual([])
  await userEvent.keyboard('{Shift>}{F5}{/Shift}')
  expect(socket.sent).toMatchObject([{ channel: 'flow', key: 'close' }])
})

test('Stop without a connection stays, says so, and works once there is one', async () => {
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  FakeRunSocket.last().close()
  await stop.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('not stopped')

  const socket = FakeRunSocket.last().accept()
  await stop.dblClick()
  expect(socket.sent).toMatchObject([{ channel: 'flow', key: 'close', data: {} }])
  // The main window has to know that the user has stopped the run. Otherwise it would report a failure.
  const data = { ws: 'ws://engine/log', title: 'Invoices' }
  expect(emitTo.mock.calls).toEqual([[{ from: 'logwin', target: 'main', type: 'stop', data }]])
  await expect.poll(() => closeWindow.mock.calls).toHaveLength(1)
})

test('a stop that has found no line is told of until there is one', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const notices = () => page.getByRole('alert').elements().length
  FakeRunSocket.last().accept().close()
  stop.element().dispatchEvent(new MouseEvent('click'))
  await vi.advanceTimersByTimeAsync(3000)
  expect(notices()).toBe(1)
  FakeRunSocket.last().accept()
  await vi.advanceTimersByTimeAsync(3000)
  expect(notices()).toBe(0)
})
