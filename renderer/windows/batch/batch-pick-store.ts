import type { BatchDefinition, BatchElementData, BatchPickAnswer } from '@common/batch-protocol'
import { PICKER_PATH, type PickReply, type PickRequest } from '@common/picker-protocol'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { isPickResult, parsePickResult } from '@/automation/picking/minimized-picker-request'
import { sendPickerRequest } from '@/automation/picking/picker-request'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { restoreThisWindow } from '@/foundation/platform/window-moves'
import { message } from '@/ui'

/**
 * Returns whether a reply of the element picker contains the data that the user has selected on a web page.
 * The picker may send other messages before.
 */
const hasPickedData = ({ data }: PickReply) => {
  const picked = parseJson(data)
  return isPlainObject(picked) && Boolean(picked.app)
}

const isFinalReply: Record<'START' | 'GAIN' | 'HIGHLIGHT', (reply: PickReply) => boolean> = {
  START: (reply) => isPickResult(reply) && (reply.key !== 'success' || hasPickedData(reply)),
  GAIN: isPickResult,
  HIGHLIGHT: () => true,
}

/**
 * Returns the error message for a failed request. The field `data` of the reply is never displayed, because
 * it may contain raw data.
 */
const getErrorMessage = (reply?: PickReply) => reply?.err_msg || t('rpaPickerUnavailable')

const isPickAnswer = (value: unknown): value is BatchPickAnswer =>
  isPlainObject(value) && value.app && value.path
const isDefinition = (value: unknown): value is BatchDefinition => isPlainObject(value)

interface ExchangeResult {
  reply?: PickReply
  /** Whether the connection to the engine was opened. If not, an error message was already displayed. */
  wasOpen: boolean
}

/**
 * Sends a request to the element picker of the engine, and resolves to its reply. The window of this page
 * stays visible in the meantime, because the user watches the preview in it while selecting data.
 */
async function exchange(
  pick_sign: keyof typeof isFinalReply,
  payload: object,
  options: { timeLimit?: AbortSignal; onEnd?: () => void } = {},
): Promise<ExchangeResult> {
  const pick_type = pick_sign === 'HIGHLIGHT' ? 'ELEMENT' : 'BATCH'
  const request: PickRequest = {
    pick_sign,
    pick_type,
    data: JSON.stringify(payload),
    ext_data: { global: [] },
  }
  let wasOpen = false
  const reply = await sendPickerRequest(PICKER_PATH, request, {
    isResult: isFinalReply[pick_sign],
    pickerClosesConnection: true,
    onOpen: () => (wasOpen = true),
    ...options,
  })
  return { reply, wasOpen }
}

/**
 * Lets the user select data on a web page, and lets the engine read the data. If one of the functions fails,
 * it displays an error message and doesn't reject.
 */
export const useBatchPickStore = defineStore('batchPick', () => {
  /**
   * Whether the user is selecting data on a web page. The selection only ends when the engine closes the
   * connection, which may be some time after its reply.
   */
  const isPicking = ref(false)
  const isFetching = ref(false)
  let isHighlighting = false

  async function startBatchPick(payload: object): Promise<BatchPickAnswer | undefined> {
    const outcome = exchange('START', payload, {
      onEnd() {
        isPicking.value = false
        restoreThisWindow()
      },
    })
    // Set this after calling `exchange`, because `exchange` first ends the previous selection and thereby
    // sets `isPicking` to false.
    isPicking.value = true
    const { reply } = await outcome
    if (reply?.key === 'error') void message.error(getErrorMessage(reply))
    return reply?.key === 'success' ? parsePickResult(reply, isPickAnswer) : undefined
  }

  async function getBatchData(
    data: BatchElementData,
    timeLimit?: AbortSignal,
  ): Promise<BatchDefinition | undefined> {
    isFetching.value = true
    const { reply, wasOpen } = await exchange('GAIN', data, { timeLimit })
    isFetching.value = false
    if (reply?.key === 'success' && reply.data) return parsePickResult(reply, isDefinition)
    // If the time limit was reached, the web page probably isn't open. The preview tells the user about this,
    // so no error message is needed.
    if (wasOpen && !timeLimit?.aborted) void message.error(getErrorMessage(reply))
    return undefined
  }

  function highLight(payload: object): void {
    if (isHighlighting) return
    void exchange('HIGHLIGHT', payload, { onEnd: () => (isHighlighting = false) })
    isHighlighting = true
  }

  return { isPicking, isFetching, startBatchPick, getBatchData, highLight }
})
