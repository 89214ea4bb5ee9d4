import type { WindowMessage } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { isLastEvent, openRunSocket, stamped } from '@/automation/run/run-socket'
import { windowManager } from '@/foundation/platform/platform'
import type { SocketClient } from '@/foundation/transport/socket'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { newSummary, withEvent } from './run-summary'

const RECONNECTS = 10
/** The window is drawn so often, however fast the robot writes. */
const DRAW_PERIOD = 100
/** A stop that found no line is told of until so long after there is one. */
const NOTICE_TIME = 3000
/** Lets the stop command leave before the page ends. */
const CLOSE_DELAY = 500

const closeWindow = () => windowManager.closeWindow()

/** Follows a run on the engine's log socket, and closes the window with its end. */
export function useFollowedRun(address: string, title: string) {
  const data = { ws: address, title }
  const stopNotice: WindowMessage = { from: 'logwin', target: WINDOW_NAME.MAIN, type: 'stop', data }
  let latest = newSummary(Date.now())
  const summary = shallowRef(latest)
  const now = ref(Date.now())
  const stopState = ref<'offered' | 'sent' | 'undelivered'>('offered')

  let socket: SocketClient | undefined
  try {
    socket = openRunSocket(address, RECONNECTS, (event) => {
      latest = withEvent(latest, event.data, Date.now())
      if (isLastEvent(event)) closeWindow()
    })
    socket.bindOpen(() => setTimeout(forgetFailedStop, NOTICE_TIME))
  } catch (error) {
    console.error(error)
  }

  function forgetFailedStop(): void {
    // The line may be down again.
    if (stopState.value === 'undelivered' && socket?.isConnect()) stopState.value = 'offered'
  }

  const drawing = setInterval(() => {
    summary.value = latest
    now.value = Date.now()
  }, DRAW_PERIOD)

  function stop(): void {
    if (stopState.value === 'sent') return
    if (socket?.isConnect()) {
      void windowManager.emitTo(stopNotice)
      socket.send(stamped({ channel: 'flow', key: 'close', data: {} }))
      stopState.value = 'sent'
      setTimeout(closeWindow, CLOSE_DELAY)
    } else {
      stopState.value = 'undelivered'
      // Connects now, so that the next click on Stop doesn't find the line down still.
      if (socket?.ws?.readyState !== WebSocket.CONNECTING) socket?.create()
    }
  }

  /** Of a run that can't be reached any more, the window must not stay for ever. */
  function leave(): void {
    if (socket?.isConnect()) stop()
    else closeWindow()
  }

  onScopeDispose(() => {
    clearInterval(drawing)
    socket?.destroy()
  })

  return { summary, now, stopState, stop, leave }
}
