import { CV_PICKER_PATH, type PickerPath, type PickReply, type PickRequest } from '@common/picker-protocol'
import type { Ref } from 'vue'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import {
  showThisWindowMaximized,
  restoreThisWindow,
  minimizeThisWindow,
} from '@/foundation/platform/window-moves'
import { parseJson } from '@/foundation/helpers/parse-json'
import { sendPickerRequest, isAcknowledgement } from './picker-request'

export interface MinimizedRequestOptions {
  /**
   * `sendPickerRequestMinimized` sets this value to true while the request is in progress. If the request
   * only checks an element (`VALIDATE`), the value becomes false as soon as the request was sent.
   */
  isBusy: Ref<boolean>
  /**
   * How to show the current window again after the request: maximised (the default), or with its previous
   * size.
   */
  after?: 'maximize' | 'restore'
}

export const isPickResult = (reply: PickReply) =>
  !isAcknowledgement(reply) && !reply.key.startsWith('record_')

/**
 * Sends a request to the element picker, with which the user selects something on the screen. The current
 * window is minimised until the request has ended. Resolves to undefined if there was no reply.
 */
export function sendPickerRequestMinimized(
  path: PickerPath,
  request: PickRequest,
  { isBusy, after = 'maximize' }: MinimizedRequestOptions,
): Promise<PickReply | undefined> {
  const isValidation = request.pick_sign === 'VALIDATE'
  // To check an element or to select an image, the engine looks at the screen as soon as it receives the
  // request. So minimise the current window before sending the request.
  const minimizesFirst = isValidation || path === CV_PICKER_PATH

  // If the session expires, the sign-in page opens in the current window, which is minimised. So show this
  // window again.
  const stopListening = onPageEvent('signingInAgain', restoreThisWindow)
  const pendingReply = sendPickerRequest(path, request, {
    isResult: (reply) => isValidation || isPickResult(reply),
    onOpen: () => minimizesFirst && minimizeThisWindow(),
    onSent() {
      if (!minimizesFirst) minimizeThisWindow()
      if (isValidation) isBusy.value = false
    },
    onEnd() {
      stopListening()
      isBusy.value = false
      if (after === 'maximize') showThisWindowMaximized()
      else restoreThisWindow()
    },
  })
  // Set `isBusy` only after the call of `sendPickerRequest`: this function first ends the previous request,
  // whose `onEnd` sets `isBusy` to false.
  isBusy.value = true
  return pendingReply
}

/**
 * Parses the data of the element or image that the user has selected. If the data isn't of the expected type,
 * shows an error message and returns undefined.
 */
export function parsePickResult<Picked>(
  { data }: PickReply,
  isExpected: (value: unknown) => value is Picked,
): Picked | undefined {
  const picked = parseJson(data)
  if (isExpected(picked)) return picked
  void message.error(t('pickElementFailed'))
  return undefined
}
