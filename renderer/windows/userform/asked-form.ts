import { textOptions } from '@/automation/dialog-form/atom-preview'
import { designToRuntimeForm, passwordRule } from '@/automation/dialog-form/design-forms'
import {
  inTimeFormat,
  textOf,
  textsOf,
  type RuntimeForm,
  type RuntimeFormItem,
} from '@/automation/dialog-form/runtime-form'

/** The parameters of a dialog atom, as the engine sends them. */
type Question = Record<string, unknown>

const singleControls: Record<string, (question: Question) => RuntimeFormItem> = {
  'Dialog.select_box': ({ select_type, options_title, options }) => ({
    dialogFormType: select_type === 'multi' ? 'MULTI_SELECT' : 'SINGLE_SELECT',
    label: textOf(options_title),
    options: textOptions(options),
    defaultValue: select_type === 'multi' ? [] : '',
  }),
  'Dialog.input_box': ({ input_type, input_title, default_input }) => ({
    dialogFormType: input_type === 'text' ? 'INPUT' : 'PASSWORD',
    label: textOf(input_title),
    rules: input_type === 'text' ? [] : [passwordRule(textOf(input_title), false)],
    defaultValue: textOf(default_input),
  }),
  'Dialog.select_time_box': ({ time_type, input_title, time_format, default_time, default_time_range }) => {
    const format = textOf(time_format)
    const range = textsOf(default_time_range).map((time) => inTimeFormat(time, format))
    const shared = { label: textOf(input_title), format }
    return time_type === 'time'
      ? { ...shared, dialogFormType: 'DATEPICKER', defaultValue: inTimeFormat(textOf(default_time), format) }
      : { ...shared, dialogFormType: 'RANGERPICKER', defaultValue: range.length > 0 ? range : '' }
  },
  'Dialog.select_file_box': ({ select_title, default_path, open_type, file_type, multiple_choice }) => ({
    dialogFormType: 'PATH_INPUT',
    label: textOf(select_title),
    defaultPath: textOf(default_path),
    selectType: textOf(open_type),
    filter: textOf(file_type),
    isMultiple: multiple_choice === true,
  }),
  'Dialog.message_box': ({ message_type, message_content }) => ({
    dialogFormType: 'MESSAGE_CONTENT',
    messageType: textOf(message_type),
    messageContent: textOf(message_content),
  }),
}

/** Creates the form that asks the user the question of a dialog atom. */
export function askedForm(question: Question): RuntimeForm {
  const control = singleControls[textOf(question.key)]?.(question)
  if (!control) return designToRuntimeForm(question)
  const bind = textOf(question.outputkey)
  return {
    mode: 'window',
    title: textOf(question.box_title || question.box_title_file || question.box_title_folder),
    buttonType: textOf(question.button_type) || 'confirm_cancel',
    itemList: [{ ...control, bind }],
    formModel: { [bind]: control.defaultValue ?? '' },
  }
}
