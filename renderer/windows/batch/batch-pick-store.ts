import type { BatchDefinition, BatchElementData, BatchPickAnswer } from '@common/batch-protocol'
import { PICKER_PATH, type PickReply, type PickRequest } from '@common/picker-protocol'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { endsPick, readPicked } from '@/automation/picking/ask-picker'
import { exchangeWithPicker } from '@/automation/picking/picker-exchange'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { comeBackAsBefore } from '@/foundation/platform/window-moves'
import { message } from '@/ui'

/** The picker may tell other things before. */
const holdsPick = ({ data }: PickReply) => {
  const picked = parseJson(data)
  return isPlainObject(picked) && Boolean(picked.app)
}

const answers: Record<'START' | 'GAIN' | 'HIGHLIGHT', (reply: PickReply) => boolean> = {
  START: (reply) => endsPick(reply) && (reply.key !== 'success' || holdsPick(reply)),
  GAIN: endsPick,
  HIGHLIGHT: () => true,
}

/** Returns the error message for the user. A failed reply may contain raw data in `data`, so `data` is never shown. */
const failureText = (reply?: PickReply) => reply?.err_msg || t('rpaPickerUnavailable')

const isPickAnswer = (value: unknown): value is BatchPickAnswer =>
  isPlainObject(value) && value.app && value.path
const isDefinition = (value: unknown): value is BatchDefinition => isPlainObject(value)

interface Outcome {
  reply?: PickReply
  /** Otherwise the connection has told the user already. */
  wasOpen: boolean
}

/** Unlike a pick from the editor, this leaves the window in sight: the preview grows as the user picks. */
async function exchange(
  pick_sign: keyof typeof answers,
  payload: object,
  limits: { timeLimit?: AbortSignal; onEnd?: () => void } = {},
): Promise<Outcome> {
  const pick_type = pick_sign === 'HIGHLIGHT' ? 'ELEMENT' : 'BATCH'
  const request: PickRequest = {
    pick_sign,
    pick_type,
    data: JSON.stringify(payload),
    ext_data: { global: [] },
  }
  let wasOpen = false
  const reply = await exchangeWithPicker(PICKER_PATH, request, {
    isAnswer: answers[pick_sign],
    pickerCloses: true,
    onOpen: () => (wasOpen = true),
    ...limits,
  })
  return { reply, wasOpen }
}

/** Each action tells the user of its own failure, and never rejects. */
export const useBatchPickStore = defineStore('batchPick', () => {
  /** Until the picker closes the connection, which may be some time after its answer. */
  const isPicking = ref(false)
  const isFetching = ref(false)
  let isHighlighting = false

  async function startBatchPick(payload: object): Promise<BatchPickAnswer | undefined> {
    const outcome = exchange('START', payload, {
      onEnd() {
        isPicking.value = false
        comeBackAsBefore()
      },
    })
    // Only now: ending the operation before has cleared it.
    isPicking.value = true
    const { reply } = await outcome
    if (reply?.key === 'error') void message.error(failureText(reply))
    return reply?.key === 'success' ? readPicked(reply, isPickAnswer) : undefined
  }

  async function getBatchData(
    data: BatchElementData,
    timeLimit?: AbortSignal,
  ): Promise<BatchDefinition | undefined> {
    isFetching.value = true
    const { reply, wasOpen } = await exchange('GAIN', data, { timeLimit })
    isFetching.value = false
    if (reply?.key === 'success' && reply.data) return readPicked(reply, isDefinition)
    // Of a page that isn't open the window itself tells.
    if (wasOpen && !timeLimit?.aborted) void message.error(failureText(reply))
    return undefined
  }

  function highLight(payload: object): void {
    if (isHighlighting) return
    void exchange('HIGHLIGHT', payload, { onEnd: () => (isHighlighting = false) })
    isHighlighting = true
  }

  return { isPicking, isFetching, startBatchPick, getBatchData, highLight }
})
