/*
 * Drives the log window in a browser against a fake WebSocket, so that each test plays the engine:
 * it accepts or closes the connection, sends log events and reads what the window has sent.
 * Closing is observed through one spy shared by the tests, whose calls are cleared before each of
 * them.
 */
import { FakeRunSocket } from '@/automation/run/fake-run-socket'
import { windowManager } from '@/foundation/platform/platform'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import LogWindow from './LogWindow.vue'

const closeWindow = vi.spyOn(windowManager, 'closeWindow')
const stopButtons = page.getByRole('button', { name: 'Stop' })
/**
 * Without a connection, the two buttons differ: the first closes the window, the last shows an
 * error.
 */
const stopButton = stopButtons.last()

beforeEach(() => {
  closeWindow.mockClear()
  // Must come before `render`, because the window opens its socket during setup.
  vi.stubGlobal('WebSocket', FakeRunSocket)
  render(LogWindow, { props: { query: new URLSearchParams({ ws: 'ws://engine/log', title: 'Invoices' }) } })
  return () => vi.unstubAllGlobals()
})

test('the log window shows the last two messages of a run, and closes when the run ends', async () => {
  await expect.element(page.getByRole('log')).toHaveTextContent('Initializing...')
  const socket = FakeRunSocket.last().accept()
  // The event without text must not push out a line, so "two" and "three" remain.
  for (const msg_str of ['one', 'two', 'three', undefined]) socket.sendToClient({ msg_str })
  await expect.element(page.getByRole('log')).toHaveTextContent(/^two\s*three$/)
  expect(closeWindow).not.toHaveBeenCalled()
  socket.sendToClient({ status: 'task_error' })
  expect(closeWindow).toHaveBeenCalledOnce()
})

test('if the user presses Shift+F5 in the log window, the run is stopped', async () => {
  await stopButtons.first().click()
  expect(closeWindow).toHaveBeenCalledOnce()

  const socket = FakeRunSocket.last().accept()
  await userEvent.keyboard('{F5}')
  expect(socket.sent).toEqual([])
  await userEvent.keyboard('{Shift>}{F5}{/Shift}')
  expect(socket.sent).toMatchObject([{ channel: 'flow', key: 'close' }])
})

test('if the log window has no connection to the run, the Stop button shows an error', async () => {
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  FakeRunSocket.last().close()
  await stopButton.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('not stopped')

  const socket = FakeRunSocket.last().accept()
  // The second click finds the state "sent" already, so only one command and one notice go out.
  await stopButton.dblClick()
  expect(socket.sent).toMatchObject([{ channel: 'flow', key: 'close', data: {} }])
  // The main window has to know that the user has stopped the run. Otherwise it would report a failure.
  const data = { ws: 'ws://engine/log', title: 'Invoices' }
  expect(emitTo.mock.calls).toEqual([[{ from: 'logwin', target: 'main', type: 'stop', data }]])
  await expect.poll(() => closeWindow.mock.calls).toHaveLength(1)
})

test('if a lost connection prevents stopping a run, the error is shown until the connection is restored', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const countAlerts = () => page.getByRole('alert').elements().length
  // Opening starts the 3000 ms timer that hides the error. It expires during the first wait, but
  // the connection is down by then, so the alert must stay.
  FakeRunSocket.last().accept().close()
  stopButton.element().dispatchEvent(new MouseEvent('click'))
  await vi.advanceTimersByTimeAsync(3000)
  expect(countAlerts()).toBe(1)
  FakeRunSocket.last().accept()
  await vi.advanceTimersByTimeAsync(3000)
  expect(countAlerts()).toBe(0)
})
