import type { PickerPath, PickReply, PickRequest } from '@common/picker-protocol'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { SocketClient, type SocketMessage } from '@/foundation/transport/socket'

interface PickerHandlers {
  onOpen?(): void
  onReply(reply: PickReply): void
  /** Once, unless `close` came first: the engine went away or never came, or another operation took over. */
  onClose?(): void
}

export interface PickerConnection {
  /** False when the connection isn't open. */
  send(request: PickRequest): boolean
  close(): void
}

const replyKeys: readonly PickReply['key'][] = [
  'success',
  'error',
  'cancel',
  'record_automic_start',
  'record_automic_draw_end',
  'record_start',
  'record_pause',
  'record_success',
]

function replyOf({ key: said, data, err_msg }: SocketMessage): PickReply | undefined {
  const key = replyKeys.find((known) => known === said)
  const text = data ?? ''
  if (typeof text === 'string') return key && { key, data: text, err_msg }
  // What was asked for comes as text. Anything else only tells how far the picker is.
  return key?.startsWith('record_') ? { key, data: '', err_msg } : undefined
}

/** What to tell the user about a reply that is no success. */
export const failureOf = ({ data, err_msg }: PickReply) => data || err_msg || t('rpaPickerUnavailable')

const running = new Map<PickerPath, () => void>()

export const isPickerAsked = () => running.size > 0

/** Ends what this page has asked of the picker. */
export const abortPickers = () => [...running.values()].forEach((abort) => abort())

/** A connection for one operation. The picker serves one at a time, so the one before is ended first. */
export function connectPicker(path: PickerPath, handlers: PickerHandlers): PickerConnection {
  running.get(path)?.()
  const socket = new SocketClient(path, { noInitCreat: true, isReconnect: false })

  function close(): void {
    if (running.get(path) === abort) running.delete(path)
    socket.destroy()
  }

  function abort(): void {
    close()
    handlers.onClose?.()
  }

  running.set(path, abort)
  socket.bindFrame((frame) => {
    const reply = replyOf(frame)
    if (reply) handlers.onReply(reply)
  })
  socket.bindError(() => void message.error(t('rpaPickerUnavailable')))
  socket.bindClose(abort)
  socket.create(() => handlers.onOpen?.())
  return { send: (request) => !socket.send(request), close }
}
