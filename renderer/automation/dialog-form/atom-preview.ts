import { isPlainObject } from 'es-toolkit'
import type { PreviewOption } from '../flow/dialog-preview'
import { isValueList } from '../flow/form-value'
import { inTimeFormat, textOf, textsOf, type ControlKind, type RuntimeForm } from './runtime-form'

const otherKinds: ControlKind[] = [
  'PASSWORD',
  'DATEPICKER',
  'RANGERPICKER',
  'PATH_INPUT',
  'SINGLE_SELECT',
  'MULTI_SELECT',
  'MESSAGE_CONTENT',
]

const optionText = (option: unknown) => textOf(isPlainObject(option) ? option.value : option)

/** Converts texts to options of a select box. The value of each option is its text. */
export const textOptions = (options: unknown) =>
  (Array.isArray(options) ? options : []).map(optionText).map((text) => ({ label: text, value: text }))

/** Creates the preview form for an atom that shows a simple dialog with one control. */
export function toAtomPreviewForm({ title, buttonType, itemList: [item] }: PreviewOption): RuntimeForm {
  const kind = otherKinds.find((other) => other === item.dialogFormType) ?? 'INPUT'
  const format = textOf(item.format)
  const given = item.defaultValue
  const defaultValue = kind === 'INPUT' && isValueList(given) ? given : inTimeFormat(textOf(given), format)
  const range = textsOf(given).map((time) => inTimeFormat(time, format))
  return {
    mode: 'modal',
    title: textOf(title),
    buttonType: textOf(buttonType) || 'confirm_cancel',
    itemList: [
      {
        dialogFormType: kind,
        bind: 'value',
        label: textOf(item.label),
        options: textOptions(item.options),
        defaultValue,
        format,
        selectType: textOf(item.selectType),
        filter: textOf(item.filter),
        isMultiple: item.isMultiple === true,
        messageType: textOf(item.messageType),
        messageContent: isValueList(item.messageContent) ? item.messageContent : textOf(item.messageContent),
      },
    ],
    formModel: { value: kind === 'RANGERPICKER' ? range : defaultValue },
  }
}
