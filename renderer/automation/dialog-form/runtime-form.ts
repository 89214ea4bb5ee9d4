import dayjs from 'dayjs'
import { isPlainObject } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isValueList } from '../flow/form-value'
import type { DesignedKind, DialogOption } from './design'
import type { Font } from './fonts'

export type ControlKind = DesignedKind | 'RANGERPICKER' | 'MESSAGE_CONTENT'

/** Pieces stand for a text only in a preview, where variables have no values yet. */
export type ControlValue = string | string[] | ValueItem[] | undefined

export interface TextRule {
  message: string
  accepts: (text: string) => boolean
}

/** One control, as it is drawn. */
export interface RuntimeFormItem extends Font {
  dialogFormType: ControlKind
  /** The name of its value in the answer. */
  bind?: string
  label?: string
  required?: boolean
  rules?: TextRule[]
  placeholder?: string
  defaultValue?: ControlValue
  format?: string
  selectType?: string
  /** File-name extensions, separated by commas. */
  filter?: string
  defaultPath?: string
  isMultiple?: boolean
  options?: ({ label: string; value: string } | DialogOption)[]
  direction?: string
  textContent?: string
  messageType?: string
  messageContent?: string | ValueItem[]
}

export type FormModel = Record<string, ControlValue>

export interface RuntimeForm {
  /** A `modal` is a preview, and gives no answer. */
  mode: 'window' | 'modal'
  title: string
  /** The buttons from right to left, joined by "_". */
  buttonType: string
  itemList: RuntimeFormItem[]
  formModel: FormModel
}

export const fullTimeFormat = 'YYYY-MM-DD HH:mm:ss'

/** The text of a value in any of the shapes that designer and engine give it. */
export function textOf(value: unknown): string {
  if (isValueList(value)) return value.map((piece) => piece.value).join('')
  if (isPlainObject(value) && value.rpa === 'special') return textOf(value.value)
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')
}

export const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(textOf) : [])

/** Default times are stored in full; an answer is in the control's format also when it was left untouched. */
export const inTimeFormat = (time: string, format?: string): string =>
  /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(time) ? dayjs(time).format(format || fullTimeFormat) : time
