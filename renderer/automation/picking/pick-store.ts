import {
  PICKER_PATH,
  type ElementData,
  type PickGlobal,
  type PickRequest,
  type PickType,
} from '@common/picker-protocol'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { message } from '@/foundation/page/feedback'
import {
  sendPickerRequestMinimized,
  parsePickResult,
  type MinimizedRequestOptions,
} from './minimized-picker-request'
import { isElementData, isPointData } from './element-data'
import { getPickerError } from './picker-connection'

const typesToValidate: readonly PickType[] = ['CV', 'WINDOW', 'POINT']
const typesToPick: readonly PickType[] = [...typesToValidate, 'SIMILAR', 'BATCH']

const pickTypeOf = (type: string, allowedTypes: readonly PickType[]) =>
  allowedTypes.find((pickType) => pickType === type.toUpperCase()) ?? 'ELEMENT'

interface PickOptions {
  /**
   * Only needed for the type `SIMILAR`: the element that the user has selected first. The user now selects a
   * second one, and the engine finds all elements that are similar to both.
   */
  element?: ElementData
  /**
   * The type of the parameter for which the user selects an element, such as `WinPick` for an element of a
   * desktop program.
   */
  mode?: string
  globals?: readonly PickGlobal[]
}

type CheckOptions = Pick<PickOptions, 'globals'> & Pick<MinimizedRequestOptions, 'after'>

/**
 * Lets the user select elements on the screen, and checks whether the engine finds an element. If one of the
 * functions fails, it shows an error message and doesn't reject.
 */
export const usePickStore = defineStore('pickStore', () => {
  const isPicking = ref(false)
  const isChecking = ref(false)
  /** Whether the data-scraping window is open. */
  const isDataPicking = ref(false)

  async function pick<Picked>(request: PickRequest, isPicked: (value: unknown) => value is Picked) {
    const reply = await sendPickerRequestMinimized(PICKER_PATH, request, { isBusy: isPicking })
    if (!reply) return null
    if (reply.key === 'error') void message.error(getPickerError(reply))
    return reply.key === 'success' ? parsePickResult(reply, isPicked) : undefined
  }

  /**
   * Lets the user select an element on the screen. Resolves to undefined if the user has cancelled the
   * selection or it has failed. Resolves to null if the connection to the engine has ended without a result.
   */
  function startPick(type = '', { element, mode = '', globals = [] }: PickOptions = {}) {
    const pick_type = pickTypeOf(type, typesToPick)
    const data = element ? JSON.stringify(element) : ''
    const ext_data = pick_type === 'SIMILAR' ? { global: globals } : undefined
    return pick({ pick_sign: 'START', pick_type, pick_mode: mode, data, ext_data }, isElementData)
  }

  const startMousePick = async () =>
    (await pick({ pick_sign: 'START', pick_type: 'POINT', data: '' }, isPointData))?.point

  /**
   * Checks whether the engine finds an element on the screen. `data` is the data of the element as JSON text.
   */
  async function startCheck(type: string, data: string, { globals = [], after }: CheckOptions = {}) {
    const pick_type = pickTypeOf(type, typesToValidate)
    const request: PickRequest = { pick_sign: 'VALIDATE', pick_type, data, ext_data: { global: globals } }
    const reply = await sendPickerRequestMinimized(PICKER_PATH, request, { isBusy: isChecking, after })
    if (reply && reply.key !== 'success') void message.error(getPickerError(reply))
    return reply?.key === 'success'
  }

  return { isPicking, isChecking, isDataPicking, startPick, startMousePick, startCheck }
})
