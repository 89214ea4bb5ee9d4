import type { PickerPath, PickReply, PickRequest } from '@common/picker-protocol'
import { connectPicker } from './picker-connection'

/** Between the connection and the request: the time that a window needs to leave the screen. */
const SETTLING_TIME = 500

interface Exchange {
  /** Whether a reply ends it. Without this, the first one does. */
  isAnswer?(reply: PickReply): boolean
  /** It is over once the request has been sent. */
  expectsNoReply?: boolean
  /** After a success the picker closes the connection. Until then it can't serve the next request. */
  pickerCloses?: boolean
  timeLimit?: AbortSignal
  onOpen?(): void
  onSent?(): void
  /** Called at once. Where another operation takes over, that begins only afterwards. */
  onEnd?(): void
}

/** An empty success only says that the picker has heard. */
export const isAcknowledgement = ({ key, data }: PickReply) => key === 'success' && !data

/** One request on a connection of its own. Answers nothing when no reply came. */
export function exchangeWithPicker(
  path: PickerPath,
  request: PickRequest,
  { isAnswer = () => true, expectsNoReply, pickerCloses, timeLimit, onOpen, onSent, onEnd }: Exchange,
): Promise<PickReply | undefined> {
  return new Promise((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined

    function send(): void {
      connection.send(request)
      onSent?.()
      if (expectsNoReply) finish()
    }

    function answer(reply?: PickReply): void {
      timeLimit?.removeEventListener('abort', giveUp)
      resolve(reply)
    }

    function finish(reply?: PickReply): void {
      clearTimeout(timer)
      connection.close()
      onEnd?.()
      answer(reply)
    }

    const giveUp = () => finish()

    const connection = connectPicker(path, {
      onOpen() {
        onOpen?.()
        timer = setTimeout(send, SETTLING_TIME)
      },
      onReply(reply) {
        if (!isAnswer(reply)) return
        if (pickerCloses && reply.key === 'success') answer(reply)
        else finish(reply)
      },
      onClose: finish,
    })
    timeLimit?.addEventListener('abort', giveUp)
  })
}
