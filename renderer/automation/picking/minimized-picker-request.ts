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
  /** True while the request is in progress. For a validation, only until the request has been sent. */
  isBusy: Ref<boolean>
  /** How to show this window again after the request: maximised (the default), or with its previous size. */
  after?: 'maximize' | 'restore'
}

export const isPickResult = (reply: PickReply) =>
  !isAcknowledgement(reply) && !reply.key.startsWith('record_')

/**
 * Sends a request to the picker. This window is minimised until the request has ended. Resolves to undefined
 * if there was no reply.
 */
export function sendPickerRequestMinimized(
  path: PickerPath,
  request: PickRequest,
  { isBusy, after = 'maximize' }: MinimizedRequestOptions,
): Promise<PickReply | undefined> {
  const isValidation = request.pick_sign === 'VALIDATE'
  // To validate an element or to pick an image, the picker looks at the screen as soon as it receives the
  // request. So minimise this window before sending the request.
  const minimizesFirst = isValidation || path === CV_PICKER_PATH

  // If the session expires, the sign-in page opens in this window. So show the window again. The request ends
  // when the current page closes.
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
  // Set this after the call above, which first ends the previous request and thereby sets `isBusy` to false.
  isBusy.value = true
  return pendingReply
}

/**
 * Parses the data of a successful reply. If the data isn't of the expected type, shows an error message and
 * returns undefined.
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
