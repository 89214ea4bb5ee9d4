import { toTextOptions } from '@/automation/dialog-form/atom-preview'
import { designToRuntimeForm, createPasswordRule } from '@/automation/dialog-form/design-forms'
import {
  formatDateTime,
  toPlainText,
  toPlainTexts,
  type RuntimeForm,
  type RuntimeFormItem,
} from '@/automation/dialog-form/runtime-form'

/** The parameters of an action that opens a dialog, such as an input box, as the engine sends them. */
type Question = Record<string, unknown>

const singleControls: Record<string, (question: Question) => RuntimeFormItem> = {
  'Dialog.select_box': ({ select_type, options_title, options }) => ({
    dialogFormType: select_type === 'multi' ? 'MULTI_SELECT' : 'SINGLE_SELECT',
    label: toPlainText(options_title),
    options: toTextOptions(options),
    defaultValue: select_type === 'multi' ? [] : '',
  }),
  'Dialog.input_box': ({ input_type, input_title, default_input }) => ({
    dialogFormType: input_type === 'text' ? 'INPUT' : 'PASSWORD',
    label: toPlainText(input_title),
    rules: input_type === 'text' ? [] : [createPasswordRule(toPlainText(input_title), false)],
    defaultValue: toPlainText(default_input),
  }),
  'Dialog.select_time_box': ({ time_type, input_title, time_format, default_time, default_time_range }) => {
    const format = toPlainText(time_format)
    const range = toPlainTexts(default_time_range).map((time) => formatDateTime(time, format))
    const shared = { label: toPlainText(input_title), format }
    return time_type === 'time'
      ? {
          ...shared,
          dialogFormType: 'DATEPICKER',
          defaultValue: formatDateTime(toPlainText(default_time), format),
        }
      : { ...shared, dialogFormType: 'RANGERPICKER', defaultValue: range.length > 0 ? range : '' }
  },
  'Dialog.select_file_box': ({ select_title, default_path, open_type, file_type, multiple_choice }) => ({
    dialogFormType: 'PATH_INPUT',
    label: toPlainText(select_title),
    defaultPath: toPlainText(default_path),
    selectType: toPlainText(open_type),
    filter: toPlainText(file_type),
    isMultiple: multiple_choice === true,
  }),
  'Dialog.message_box': ({ message_type, message_content }) => ({
    dialogFormType: 'MESSAGE_CONTENT',
    messageType: toPlainText(message_type),
    messageContent: toPlainText(message_content),
  }),
}

/**
 * Creates the form that appears when a running robot reaches an action that opens a dialog, such as an input
 * box.
 */
export function createQuestionForm(question: Question): RuntimeForm {
  const control = singleControls[toPlainText(question.key)]?.(question)
  if (!control) return designToRuntimeForm(question)
  const bind = toPlainText(question.outputkey)
  return {
    mode: 'window',
    title: toPlainText(question.box_title || question.box_title_file || question.box_title_folder),
    buttonType: toPlainText(question.button_type) || 'confirm_cancel',
    itemList: [{ ...control, bind }],
    formModel: { [bind]: control.defaultValue ?? '' },
  }
}
