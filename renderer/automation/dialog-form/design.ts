import { isPlainObject } from 'es-toolkit'
import type { FormItem, FormOption, ValueItem } from '@/api/console/atoms'
import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'

export const maxDialogControls = 50

export const passwordLength = { min: 4, max: 16 }

export type DesignedKind =
  | 'INPUT'
  | 'PASSWORD'
  | 'DATEPICKER'
  | 'PATH_INPUT'
  | 'RADIO_GROUP'
  | 'CHECKBOX_GROUP'
  | 'SINGLE_SELECT'
  | 'MULTI_SELECT'
  | 'TEXT_DESC'

export type LinkRuleName =
  'DATEPICKER_LINK' | 'PATH_INPUT_LINK' | 'OPTIONS_SINGLE_LINK' | 'OPTIONS_MULTI_LINK'

/**
 * An option that the user can choose in a control. Default values refer to an option by `rId`, because the
 * text of an option can change and can contain variables.
 */
export interface DialogOption {
  rId: string
  value: { rpa: 'special'; value: ValueItem[] }
}

/**
 * A setting of a dialog control. It has the same structure as a parameter of an action, so that the same form
 * can edit both.
 */
export interface DialogSetting<Value> extends Omit<FormItem, 'key' | 'value' | 'options'> {
  key?: string
  value: Value
  /** Tells the engine that the value is a list of texts and variables, which must be joined to one text. */
  rpa?: 'special'
  options?: (FormOption | DialogOption)[]
  allowReverse?: boolean
}

export interface DialogSettings {
  label?: DialogSetting<ValueItem[]>
  placeholder?: DialogSetting<ValueItem[]>
  defaultValue?: DialogSetting<ValueItem[] | string | string[]>
  bind?: DialogSetting<ValueItem[]>
  required?: DialogSetting<boolean>
  format?: DialogSetting<string>
  selectType?: DialogSetting<string>
  filter?: DialogSetting<string>
  defaultPath?: DialogSetting<ValueItem[]>
  options?: DialogSetting<DialogOption[]>
  direction?: DialogSetting<string>
  fontFamily?: DialogSetting<string>
  fontSize?: DialogSetting<number>
  fontStyle?: DialogSetting<string[]>
  textContent?: DialogSetting<ValueItem[]>
}

export type SettingName = keyof DialogSettings

export interface DialogControl extends DialogSettings {
  id: string
  dialogFormType: DesignedKind
  dialogFormName: string
  /** The names of the control's settings, in the order in which they are displayed. */
  configKeys: SettingName[]
  conditionalFnKey?: LinkRuleName
}

/**
 * The design of a dialog that a robot shows. The design is stored as JSON text in the parameter
 * `design_interface` of an action.
 */
export interface DialogDesign {
  mode: 'window' | 'modal'
  title: string
  buttonType: string
  formList: DialogControl[]
  table_required: boolean
}

const isControl = (entry: unknown): entry is DialogControl =>
  isPlainObject(entry) && typeof entry.dialogFormType === 'string' && Array.isArray(entry.configKeys)

/**
 * Some engines send only the value of a setting instead of the whole setting. This function converts such
 * values to settings.
 */
function withWholeSettings(control: DialogControl): DialogControl {
  const bare = control.configKeys.filter(
    (name) => control[name] !== undefined && !isPlainObject(control[name]),
  )
  return { ...control, ...Object.fromEntries(bare.map((name) => [name, { value: control[name] }])) }
}

/**
 * Parses a stored design. Some designs were stored as `{ rpa: 'special', value: design }`. Then `wasWrapped`
 * is true, and `design` contains only the design itself.
 */
export function unwrapDesign(stored: unknown): { design: unknown; wasWrapped: boolean } {
  const parsed = typeof stored === 'string' ? removeNullFields(parseJson(stored)) : stored
  const wasWrapped = isPlainObject(parsed) && parsed.rpa === 'special'
  return { design: wasWrapped ? parsed.value : parsed, wasWrapped }
}

/** Reads the stored design of a dialog. Returns an empty design if the stored text is invalid. */
export function parseDesign(stored: unknown): DialogDesign {
  const { design: unwrapped } = unwrapDesign(stored)
  const design = isPlainObject(unwrapped) ? unwrapped : {}
  return {
    mode: 'window',
    title: t('components.customComponent'),
    buttonType: 'confirm_cancel',
    table_required: false,
    ...design,
    formList: Array.isArray(design.formList) ? design.formList.filter(isControl).map(withWholeSettings) : [],
  }
}

export function stringifyDesign(design: DialogDesign): string {
  if (design.formList.length === 0) return ''
  const table_required = design.formList.some(({ required }) => required?.value === true)
  return JSON.stringify({ ...design, table_required })
}
