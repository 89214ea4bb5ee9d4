import { cloneDeep, isNil, omitBy } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { isValueList } from '../flow/form-value'
import { passwordLength, parseDesign, type DialogControl, type DialogDesign } from './design'
import {
  formatDateTime,
  toPlainText,
  toPlainTexts,
  type ControlValue,
  type FormModel,
  type RuntimeForm,
  type RuntimeFormItem,
  type TextRule,
} from './runtime-form'

const textSettings = [
  'label',
  'placeholder',
  'bind',
  'format',
  'selectType',
  'filter',
  'direction',
  'fontFamily',
  'textContent',
] as const

/**
 * Converts a control of a design to a control that can be displayed. Sets only the properties that are the
 * same in a preview and in the dialog of a running robot.
 */
function sharedFields(control: DialogControl): RuntimeFormItem {
  const item: RuntimeFormItem = {
    dialogFormType: control.dialogFormType,
    required: control.required?.value,
    fontSize: control.fontSize?.value,
    fontStyle: control.fontStyle?.value,
    defaultValue: control.defaultValue?.value,
  }
  for (const name of textSettings) if (control[name]) item[name] = toPlainText(control[name].value)
  if (item.dialogFormType === 'DATEPICKER') {
    item.defaultValue = formatDateTime(toPlainText(item.defaultValue), item.format)
  }
  return item
}

export const toPreviewItem = (control: DialogControl): RuntimeFormItem =>
  cloneDeep({ ...sharedFields(control), options: control.options?.value })

const modelOf = (items: RuntimeFormItem[], valueOf: (item: RuntimeFormItem) => ControlValue): FormModel =>
  Object.fromEntries(items.flatMap((item) => (item.bind === undefined ? [] : [[item.bind, valueOf(item)]])))

export function toPreviewForm({ title, buttonType, formList }: DialogDesign): RuntimeForm {
  const itemList = formList.map(toPreviewItem)
  const formModel = { result_button: 'confirm', ...modelOf(itemList, (item) => item.defaultValue) }
  return { mode: 'modal', title, buttonType, itemList, formModel }
}

export const createPasswordRule = (title: string, mayBeEmpty: boolean): TextRule => ({
  message: t('userForm.lengthRangeTip', { title, ...passwordLength }),
  accepts: ({ length }) =>
    (mayBeEmpty && length === 0) || (length >= passwordLength.min && length <= passwordLength.max),
})

function toRuntimeItem(control: DialogControl): RuntimeFormItem {
  const item = sharedFields(control)
  const { dialogFormType: kind, defaultValue } = item
  if (control.defaultPath) item.defaultPath = toPlainText(control.defaultPath.value)
  // An empty password isn't an error here, because the rule for required fields already reports empty fields.
  if (kind === 'PASSWORD') item.rules = [createPasswordRule(item.label ?? '', true)]
  if (control.options) {
    // The default value in the design contains ids of options. A running robot needs the texts of these
    // options.
    const texts = new Map(control.options.value.map(({ rId, value }) => [rId, toPlainText(value)]))
    item.options = [...texts.values()].map((text) => ({ label: text, value: text }))
    item.defaultValue =
      kind === 'CHECKBOX_GROUP' || kind === 'MULTI_SELECT'
        ? toPlainTexts(defaultValue).flatMap((id) => texts.get(id) ?? [])
        : texts.get(toPlainText(defaultValue))
  } else if (!isValueList(defaultValue)) {
    item.defaultValue = toPlainText(defaultValue)
  }
  return { ...omitBy(item, isNil), dialogFormType: kind }
}

/**
 * Creates the dialog that a running robot shows. The argument contains the parameters of the action that
 * shows the dialog, as the engine sends them.
 */
export function designToRuntimeForm({ box_title, design_interface }: Record<string, unknown>): RuntimeForm {
  const { buttonType, formList } = parseDesign(design_interface)
  const itemList = formList.map(toRuntimeItem)
  return {
    mode: 'window',
    title: toPlainText(box_title) || t('customDialogBox'),
    buttonType,
    itemList,
    formModel: modelOf(itemList, (item) => item.defaultValue || item.defaultPath || undefined),
  }
}
