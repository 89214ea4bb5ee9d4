import type { FormValue } from '@/api/console/atoms'
import type { FlowNode } from './flow-node'
import { renderValueText, type StoredVariable } from './form-value'

export interface PreviewItem {
  dialogFormType: string
  label?: FormValue
  options?: FormValue
  defaultValue?: FormValue
  format?: FormValue
  selectType?: FormValue
  filter?: FormValue
  isMultiple?: FormValue
  messageType?: FormValue
  messageContent?: FormValue
}

export interface PreviewOption {
  title: FormValue
  itemList: [PreviewItem]
  buttonType?: FormValue
}

interface Inputs {
  raw: (key: string, absent?: FormValue) => FormValue
  shown: (key: string, absent?: FormValue) => FormValue
  /**
   * Returns `chosen` if the parameter `key` has the given value, and `otherwise` if it has another value.
   * Returns an empty text if the action doesn't have this parameter.
   */
  kind: (key: string, value: string, chosen: string, otherwise: string) => string
}

const builders: Record<string, (inputs: Inputs) => PreviewOption> = {
  'Dialog.select_box': ({ raw, shown, kind }) => ({
    title: shown('box_title'),
    itemList: [
      {
        dialogFormType: kind('select_type', 'multi', 'MULTI_SELECT', 'SINGLE_SELECT'),
        label: shown('options_title'),
        options: raw('options'),
      },
    ],
  }),
  'Dialog.input_box': ({ raw, shown, kind }) => ({
    title: shown('box_title'),
    itemList: [
      {
        dialogFormType: kind('input_type', 'text', 'INPUT', 'PASSWORD'),
        label: shown('input_title'),
        defaultValue: raw(shown('input_type') === 'text' ? 'default_input_text' : 'default_input_pwd'),
      },
    ],
  }),
  'Dialog.select_time_box': ({ raw, shown, kind }) => ({
    title: shown('box_title'),
    itemList: [
      {
        dialogFormType: kind('time_type', 'time', 'DATEPICKER', 'RANGERPICKER'),
        label: shown('input_title'),
        format: shown('time_format'),
        defaultValue: shown('time_type') === 'time' ? shown('default_time') : raw('default_time_range'),
      },
    ],
  }),
  'Dialog.select_file_box': ({ shown }) => ({
    title: shown(shown('open_type') === 'file' ? 'box_title_file' : 'box_title_folder'),
    itemList: [
      {
        dialogFormType: 'PATH_INPUT',
        label: shown('select_title'),
        selectType: shown('open_type'),
        filter: shown('file_type'),
        isMultiple: shown('multiple_choice', true),
      },
    ],
  }),
  'Dialog.message_box': ({ raw, shown }) => ({
    title: shown('box_title'),
    buttonType: shown('button_type'),
    itemList: [
      {
        dialogFormType: 'MESSAGE_CONTENT',
        messageType: shown('message_type'),
        messageContent: raw('message_content'),
      },
    ],
  }),
}

/**
 * Returns the data for a preview of the dialog that an action shows, such as a message box. Returns
 * `undefined` for all other actions, and for dialogs that the user has designed.
 */
export function dialogPreviewOption(
  { key, inputList }: Pick<FlowNode, 'key' | 'inputList'>,
  variables: readonly StoredVariable[],
): PreviewOption | undefined {
  const find = (name: string) => inputList.find((item) => item.key === name)
  const raw: Inputs['raw'] = (name, absent = '') => find(name)?.value ?? absent
  const shown: Inputs['shown'] = (name, absent) => renderValueText(raw(name, absent), variables)
  const kind: Inputs['kind'] = (name, value, chosen, otherwise) =>
    find(name) ? (shown(name) === value ? chosen : otherwise) : ''
  return builders[key]?.({ raw, shown, kind })
}
