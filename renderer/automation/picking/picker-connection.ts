import type { PickerPath, PickReply, PickRequest } from '@common/picker-protocol'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { SocketClient, type SocketMessage } from '@/foundation/transport/socket'

interface PickerHandlers {
  onOpen?(): void
  onReply(reply: PickReply): void
  /**
   * Called when the connection has ended without a call of `close`: the engine has closed it or can't be
   * reached, or a newer connection has replaced it.
   */
  onClose?(): void
}

export interface PickerConnection {
  /** Sends a request. Returns false if the connection isn't open. */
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

function replyOf({ key: receivedKey, data, err_msg }: SocketMessage): PickReply | undefined {
  const key = replyKeys.find((known) => known === receivedKey)
  const text = data ?? ''
  if (typeof text === 'string') return key && { key, data: text, err_msg }
  // The engine always sends results as text. A message with other data only reports progress, and is ignored
  // unless it belongs to a recording.
  return key?.startsWith('record_') ? { key, data: '', err_msg } : undefined
}

/** Returns the error message for a reply of the element picker that doesn't report a success. */
export const getPickerError = ({ data, err_msg }: PickReply) => data || err_msg || t('rpaPickerUnavailable')

const abortFunctions = new Map<PickerPath, () => void>()

export const isPickerInUse = () => abortFunctions.size > 0

/** Aborts all selections and recordings on the screen that this page has started. */
export const abortPickerOperations = (): void => [...abortFunctions.values()].forEach((abort) => abort())

/**
 * Connects to the element picker for one operation: the user selects an element on the screen or records
 * several steps. The engine can only execute one operation for each path at a time, so a previous operation
 * with the same path is aborted first.
 */
export function connectToPicker(path: PickerPath, handlers: PickerHandlers): PickerConnection {
  abortFunctions.get(path)?.()
  const socket = new SocketClient(path, { noInitCreat: true, isReconnect: false })

  function close(): void {
    if (abortFunctions.get(path) === abort) abortFunctions.delete(path)
    socket.destroy()
  }

  function abort(): void {
    close()
    handlers.onClose?.()
  }

  abortFunctions.set(path, abort)
  socket.bindFrame((frame) => {
    const reply = replyOf(frame)
    if (reply) handlers.onReply(reply)
  })
  socket.bindError(() => void message.error(t('rpaPickerUnavailable')))
  socket.bindClose(abort)
  socket.create(() => handlers.onOpen?.())
  return { send: (request) => !socket.send(request), close }
}
