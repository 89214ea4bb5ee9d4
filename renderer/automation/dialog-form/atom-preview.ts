import { isPlainObject } from 'es-toolkit'
import type { PreviewOption } from '../flow/dialog-preview'
import { isValueList } from '../flow/form-value'
import { formatDateTime, toPlainText, toPlainTexts, type ControlKind, type RuntimeForm } from './runtime-form'

const otherKinds: ControlKind[] = [
  'PASSWORD',
  'DATEPICKER',
  'RANGERPICKER',
  'PATH_INPUT',
  'SINGLE_SELECT',
  'MULTI_SELECT',
  'MESSAGE_CONTENT',
]

const optionText = (option: unknown) => toPlainText(isPlainObject(option) ? option.value : option)

/** Converts texts to options of a select box. The value of each option is its text. */
export const toTextOptions = (options: unknown): { label: string; value: string }[] =>
  (Array.isArray(options) ? options : []).map(optionText).map((text) => ({ label: text, value: text }))

/**
 * Creates a preview of the dialog that an action shows while the robot runs. The dialog has only one control,
 * such as a text field.
 */
export function createSimpleDialogPreview({
  title,
  buttonType,
  itemList: [item],
}: PreviewOption): RuntimeForm {
  const kind = otherKinds.find((other) => other === item.dialogFormType) ?? 'INPUT'
  const format = toPlainText(item.format)
  const given = item.defaultValue
  const defaultValue =
    kind === 'INPUT' && isValueList(given) ? given : formatDateTime(toPlainText(given), format)
  const range = toPlainTexts(given).map((time) => formatDateTime(time, format))
  return {
    mode: 'modal',
    title: toPlainText(title),
    buttonType: toPlainText(buttonType) || 'confirm_cancel',
    itemList: [
      {
        dialogFormType: kind,
        bind: 'value',
        label: toPlainText(item.label),
        options: toTextOptions(item.options),
        defaultValue,
        format,
        selectType: toPlainText(item.selectType),
        filter: toPlainText(item.filter),
        isMultiple: item.isMultiple === true,
        messageType: toPlainText(item.messageType),
        messageContent: isValueList(item.messageContent)
          ? item.messageContent
          : toPlainText(item.messageContent),
      },
    ],
    formModel: { value: kind === 'RANGERPICKER' ? range : defaultValue },
  }
}
