import { cloneDeep, difference } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import type { DialogControl, LinkRuleName, SettingName } from './design'
import { fileFilterConfig, labelSetting, placeholderSetting } from './settings'

const fileKeys: SettingName[] = [
  'label',
  'selectType',
  'filter',
  'placeholder',
  'defaultPath',
  'bind',
  'required',
]

const hasOption = (control: DialogControl, id: unknown) =>
  control.options?.value.some(({ rId }) => rId === id)

/**
 * Functions that update the settings of a control after another setting of the same control has changed. They
 * modify the given control.
 */
const dialogLinkRules: Record<LinkRuleName, (control: DialogControl) => DialogControl> = {
  DATEPICKER_LINK(control) {
    const formType = control.defaultValue?.formType
    if (formType) formType.params = { ...formType.params, format: control.format?.value }
    return control
  },

  PATH_INPUT_LINK(control) {
    const isFile = control.selectType?.value !== 'folder'
    // Keep the label and the placeholder that the user has entered, unless the type has changed between file
    // and folder.
    if (isFile === control.configKeys.includes('filter')) return control
    const others = difference(control.configKeys, fileKeys)
    control.configKeys = [...fileKeys.filter((key) => isFile || key !== 'filter'), ...others]
    if (isFile) control.filter = fileFilterConfig()
    else delete control.filter
    control.label = labelSetting(t(isFile ? 'dialogControl.PATH_INPUT' : 'dialogControl.folder'))
    control.placeholder = placeholderSetting(t(isFile ? 'dialogHint.file' : 'dialogHint.folder'))
    return control
  },

  OPTIONS_SINGLE_LINK(control) {
    const { defaultValue } = control
    if (!defaultValue) return control
    defaultValue.options = cloneDeep(control.options?.value)
    if (!hasOption(control, defaultValue.value)) {
      Object.assign(defaultValue, { value: '', allowReverse: true })
    }
    return control
  },

  OPTIONS_MULTI_LINK(control) {
    const { defaultValue } = control
    if (!defaultValue) return control
    defaultValue.options = cloneDeep(control.options?.value)
    defaultValue.allowReverse = true
    defaultValue.value = [defaultValue.value]
      .flat()
      .filter((id) => typeof id === 'string')
      .filter((id) => hasOption(control, id))
    return control
  },
}

export const updateLinkedSettings = (control: DialogControl): DialogControl =>
  control.conditionalFnKey ? dialogLinkRules[control.conditionalFnKey](control) : control

export function changeSetting(control: DialogControl, name: SettingName, value: unknown): void {
  const setting = control[name]
  if (!setting) return
  Object.assign(setting, { value: value ?? setting.default })
  updateLinkedSettings(control)
}
