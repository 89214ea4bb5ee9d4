import type { WindowMessage } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { isLastEvent, openRunSocket, withIdAndTime } from '@/automation/run/run-socket'
import { windowManager } from '@/foundation/platform/platform'
import type { SocketClient } from '@/foundation/transport/socket'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { createEmptyRunSummary, addEventToSummary } from './run-summary'

const RECONNECTS = 10
/**
 * The window is updated at this interval in milliseconds, no matter how fast the robot writes log messages.
 */
const DRAW_INTERVAL_MS = 100
/**
 * If a run couldn't be stopped because there was no connection, the window displays an error message. The
 * message disappears this many milliseconds after reconnecting.
 */
const NOTICE_TIME_MS = 3000
/**
 * How long the window waits before it closes, in milliseconds, so that the command to stop the run is still
 * sent.
 */
const CLOSE_DELAY_MS = 500

const closeWindow = () => windowManager.closeWindow()

/** Connects to the log of a run. The window closes when the run ends. */
export function useRunLogConnection(runSocketUrl: string, title: string) {
  const data = { ws: runSocketUrl, title }
  const stopNotice: WindowMessage = { from: 'logwin', target: WINDOW_NAME.MAIN, type: 'stop', data }
  let latest = createEmptyRunSummary(Date.now())
  const summary = shallowRef(latest)
  const now = ref(Date.now())
  const stopState = ref<'offered' | 'sent' | 'undelivered'>('offered')

  let socket: SocketClient | undefined
  try {
    socket = openRunSocket(runSocketUrl, RECONNECTS, (event) => {
      latest = addEventToSummary(latest, event.data, Date.now())
      if (isLastEvent(event)) closeWindow()
    })
    socket.bindOpen(() => setTimeout(hideStopError, NOTICE_TIME_MS))
  } catch (error) {
    console.error(error)
  }

  function hideStopError(): void {
    // If the connection has been lost again, keep the error message.
    if (stopState.value === 'undelivered' && socket?.isConnect()) stopState.value = 'offered'
  }

  const drawTimer = setInterval(() => {
    summary.value = latest
    now.value = Date.now()
  }, DRAW_INTERVAL_MS)

  function stop(): void {
    if (stopState.value === 'sent') return
    if (socket?.isConnect()) {
      void windowManager.emitTo(stopNotice)
      socket.send(withIdAndTime({ channel: 'flow', key: 'close', data: {} }))
      stopState.value = 'sent'
      setTimeout(closeWindow, CLOSE_DELAY_MS)
    } else {
      stopState.value = 'undelivered'
      // Connect at once instead of waiting for the next automatic attempt, so that the next click on "Stop"
      // works.
      if (socket?.ws?.readyState !== WebSocket.CONNECTING) socket?.create()
    }
  }

  /**
   * Stops the run. If there is no connection to the run, only the window is closed, because it would
   * otherwise stay open forever.
   */
  function stopOrClose(): void {
    if (socket?.isConnect()) stop()
    else closeWindow()
  }

  onScopeDispose(() => {
    clearInterval(drawTimer)
    socket?.destroy()
  })

  return { summary, now, stopState, stop, stopOrClose }
}
