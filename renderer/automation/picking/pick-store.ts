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
import { askPicker, readPicked, type Asking } from './ask-picker'
import { isElementData, isPointData } from './element-data'
import { failureOf } from './picker-connection'

const checkPickTypes: readonly PickType[] = ['CV', 'WINDOW', 'POINT']
const startPickTypes: readonly PickType[] = [...checkPickTypes, 'SIMILAR', 'BATCH']

const pickTypeOf = (type: string, known: readonly PickType[]) =>
  known.find((pickType) => pickType === type.toUpperCase()) ?? 'ELEMENT'

interface PickOptions {
  /** The one to which similar ones are sought. */
  element?: ElementData
  /** The variable type of the parameter that asks. */
  mode?: string
  globals?: readonly PickGlobal[]
}

type CheckOptions = Pick<PickOptions, 'globals'> & Pick<Asking, 'after'>

/** Picks and validates elements. Each action tells the user of its own failure, and never rejects. */
export const usePickStore = defineStore('pickStore', () => {
  const isPicking = ref(false)
  const isChecking = ref(false)
  /** The data-scraping window is open. */
  const isDataPicking = ref(false)

  async function pick<Picked>(request: PickRequest, isPicked: (value: unknown) => value is Picked) {
    const reply = await askPicker(PICKER_PATH, request, { isBusy: isPicking })
    if (!reply) return null
    if (reply.key === 'error') void message.error(failureOf(reply))
    return reply.key === 'success' ? readPicked(reply, isPicked) : undefined
  }

  /** Answers nothing when the user has given up or the pick has failed, and null when the picker went away. */
  function startPick(type = '', { element, mode = '', globals = [] }: PickOptions = {}) {
    const pick_type = pickTypeOf(type, startPickTypes)
    const data = element ? JSON.stringify(element) : ''
    const ext_data = pick_type === 'SIMILAR' ? { global: globals } : undefined
    return pick({ pick_sign: 'START', pick_type, pick_mode: mode, data, ext_data }, isElementData)
  }

  const startMousePick = async () =>
    (await pick({ pick_sign: 'START', pick_type: 'POINT', data: '' }, isPointData))?.point

  /** Whether the engine finds the element whose data the text holds. */
  async function startCheck(type: string, data: string, { globals = [], after }: CheckOptions = {}) {
    const pick_type = pickTypeOf(type, checkPickTypes)
    const request: PickRequest = { pick_sign: 'VALIDATE', pick_type, data, ext_data: { global: globals } }
    const reply = await askPicker(PICKER_PATH, request, { isBusy: isChecking, after })
    if (reply && reply.key !== 'success') void message.error(failureOf(reply))
    return reply?.key === 'success'
  }

  return { isPicking, isChecking, isDataPicking, startPick, startMousePick, startCheck }
})
