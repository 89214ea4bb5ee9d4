import { CV_PICKER_PATH, type PickerPath, type PickReply, type PickRequest } from '@common/picker-protocol'
import type { Ref } from 'vue'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { comeBack, comeBackAsBefore, stepAside } from '@/foundation/platform/window-moves'
import { parseJson } from '@/foundation/helpers/parse-json'
import { exchangeWithPicker, isAcknowledgement } from './picker-exchange'

export interface Asking {
  /** True until the reply; for a validation, until the request has been sent. */
  isBusy: Ref<boolean>
  /** How the window comes back. */
  after?: 'maximize' | 'restore'
}

export const endsPick = (reply: PickReply) => !isAcknowledgement(reply) && !reply.key.startsWith('record_')

/** One request, with the window out of the way until it ends. Answers nothing when no reply came. */
export function askPicker(
  path: PickerPath,
  request: PickRequest,
  { isBusy, after = 'maximize' }: Asking,
): Promise<PickReply | undefined> {
  const isCheck = request.pick_sign === 'VALIDATE'
  // A check and an image pick look at the screen as soon as they are asked, so this window leaves it before.
  const leavesFirst = isCheck || path === CV_PICKER_PATH

  // The sign-in shows in this window, and the page takes the pick along.
  const stopListening = onPageEvent('signingInAgain', comeBackAsBefore)
  const answer = exchangeWithPicker(path, request, {
    isAnswer: (reply) => isCheck || endsPick(reply),
    onOpen: () => leavesFirst && stepAside(),
    onSent() {
      if (!leavesFirst) stepAside()
      if (isCheck) isBusy.value = false
    },
    onEnd() {
      stopListening()
      isBusy.value = false
      if (after === 'maximize') comeBack()
      else comeBackAsBefore()
    },
  })
  // Not earlier: the exchange first ends the operation before this one, and that clears the mark.
  isBusy.value = true
  return answer
}

/** The content of a success; nothing, and a word to the user, when it isn't what was asked for. */
export function readPicked<Picked>(
  { data }: PickReply,
  isPicked: (value: unknown) => value is Picked,
): Picked | undefined {
  const picked = parseJson(data)
  if (isPicked(picked)) return picked
  void message.error(t('pickElementFailed'))
  return undefined
}
