import dayjs from 'dayjs'
import { isPlainObject } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isValueList } from '../flow/form-value'
import type { DesignedKind, DialogOption } from './design'
import type { Font } from './fonts'

export type ControlKind = DesignedKind | 'RANGERPICKER' | 'MESSAGE_CONTENT'

/**
 * The value of a dialog control. In a preview, a text can be a list of `ValueItem`s, because variables have
 * no values yet.
 */
export type ControlValue = string | string[] | ValueItem[] | undefined

export interface TextRule {
  message: string
  accepts: (text: string) => boolean
}

/** A control of a form, with everything that is needed to display it. */
export interface RuntimeFormItem extends Font {
  dialogFormType: ControlKind
  /** The name under which the dialog returns the value of the control. */
  bind?: string
  label?: string
  required?: boolean
  rules?: TextRule[]
  placeholder?: string
  defaultValue?: ControlValue
  format?: string
  selectType?: string
  /** The accepted file name extensions, separated by commas. */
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
  /** `window` is the form of a running robot. `modal` is a preview, which returns no result. */
  mode: 'window' | 'modal'
  title: string
  /** The names of the buttons, from right to left, joined by "_". */
  buttonType: string
  itemList: RuntimeFormItem[]
  formModel: FormModel
}

export const fullTimeFormat = 'YYYY-MM-DD HH:mm:ss'

/**
 * Converts a value to text. The value can be a plain value, a list of `ValueItem`s, or such a list in the
 * form `{ rpa: 'special', value: list }`.
 */
export function toPlainText(value: unknown): string {
  if (isValueList(value)) return value.map((piece) => piece.value).join('')
  if (isPlainObject(value) && value.rpa === 'special') return toPlainText(value.value)
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')
}

export const toPlainTexts = (value: unknown): string[] => (Array.isArray(value) ? value.map(toPlainText) : [])

/**
 * Converts a time to the format that is set for its control. Default times are stored in another format,
 * which must not appear in the result of the dialog.
 */
export const formatDateTime = (time: string, format?: string): string =>
  /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(time) ? dayjs(time).format(format || fullTimeFormat) : time
