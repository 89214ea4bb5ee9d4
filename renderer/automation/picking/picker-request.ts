import type { PickerPath, PickReply, PickRequest } from '@common/picker-protocol'
import { connectToPicker } from './picker-connection'

/**
 * How long to wait between connecting and sending the request, in milliseconds. In this time, the window of
 * the client disappears from the screen.
 */
const REQUEST_DELAY_MS = 500

interface Exchange {
  /**
   * Returns whether a reply is the result of the request. If this function is missing, the first reply is the
   * result.
   */
  isResult?(reply: PickReply): boolean
  /** True if the picker doesn't reply to this request. The connection is then closed after sending. */
  expectsNoReply?: boolean
  /**
   * True if the picker itself closes the connection after a successful reply. This client must not close the
   * connection earlier, because the picker isn't ready for the next request until then.
   */
  pickerClosesConnection?: boolean
  timeLimit?: AbortSignal
  onOpen?(): void
  onSent?(): void
  /**
   * Called as soon as the request has ended. If another operation has aborted this request, `onEnd` is called
   * before the other operation starts.
   */
  onEnd?(): void
}

/**
 * Returns whether a reply only confirms that the picker has received the request. Such a reply reports a
 * success, but contains no data.
 */
export const isAcknowledgement = ({ key, data }: PickReply) => key === 'success' && !data

/**
 * Sends one request to the picker on a new connection. Resolves to the reply, or to undefined if there was
 * none.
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
