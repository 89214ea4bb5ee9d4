import type { PickerPath, PickReply, PickRequest } from '@common/picker-protocol'
import { connectToPicker } from './picker-connection'

/**
 * How long to wait before sending the request after the connection has opened. If the window of the client is
 * minimised before the request, it disappears from the screen in this time.
 */
const REQUEST_DELAY_MS = 500

interface Exchange {
  /**
   * Whether a reply contains the result of the request. Other replies are ignored. If this function is
   * missing, the first reply is the result.
   */
  isResult?(reply: PickReply): boolean
  /** True if the engine doesn't reply to this request. The connection is then closed after sending. */
  expectsNoReply?: boolean
  /**
   * True if the engine closes the connection itself after a successful reply. The client has to wait for
   * this, because the engine isn't ready for the next request before.
   */
  pickerClosesConnection?: boolean
  timeLimit?: AbortSignal
  onOpen?(): void
  onSent?(): void
  /**
   * Called as soon as the request has ended. If a newer request has aborted it, `onEnd` is called before the
   * newer request starts.
   */
  onEnd?(): void
}

/**
 * Whether a reply only confirms that the engine has received the request. Such a reply reports a success, but
 * contains no data.
 */
export const isAcknowledgement = ({ key, data }: PickReply) => key === 'success' && !data

/**
 * Opens a connection to the element picker, with which the user selects something on the screen, and sends
 * one request. Resolves to the reply, or to undefined if there was none.
 */
export function sendPickerRequest(
  path: PickerPath,
  request: PickRequest,
  {
    isResult = () => true,
    expectsNoReply,
    pickerClosesConnection,
    timeLimit,
    onOpen,
    onSent,
    onEnd,
  }: Exchange,
): Promise<PickReply | undefined> {
  return new Promise((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined

    function send(): void {
      connection.send(request)
      onSent?.()
      if (expectsNoReply) finish()
    }

    function resolveWith(reply?: PickReply): void {
      timeLimit?.removeEventListener('abort', giveUp)
      resolve(reply)
    }

    function finish(reply?: PickReply): void {
      clearTimeout(timer)
      connection.close()
      onEnd?.()
      resolveWith(reply)
    }

    const giveUp = () => finish()

    const connection = connectToPicker(path, {
      onOpen() {
        onOpen?.()
        timer = setTimeout(send, REQUEST_DELAY_MS)
      },
      onReply(reply) {
        if (!isResult(reply)) return
        if (pickerClosesConnection && reply.key === 'success') resolveWith(reply)
        else finish(reply)
      },
      onClose: finish,
    })
    timeLimit?.addEventListener('abort', giveUp)
  })
}
