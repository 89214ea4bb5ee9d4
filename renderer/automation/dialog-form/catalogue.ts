import { union } from 'es-toolkit'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { getValueItems } from '../flow/form-value'
import type { DesignedKind, DialogControl, DialogSettings, LinkRuleName, SettingName } from './design'
import { updateLinkedSettings } from './link-rules'
import { toPlainText } from './runtime-form'
import * as settings from './settings'

interface Kind {
  /**
   * The first part of the names for controls of this kind, such as `input_box` in `input_box_1`. Undefined if
   * the user can't enter anything in the control.
   */
  baseKey?: string
  link?: LinkRuleName
  /**
   * Creates the settings that are specific to this kind of control, in the order in which they are displayed.
   */
  own: () => DialogSettings
}

const hint = (name: 'text' | 'password' | 'file' | 'one' | 'several') =>
  settings.placeholderSetting(t(`dialogHint.${name}`))

const kinds: Record<DesignedKind, Kind> = {
  INPUT: {
    baseKey: 'input_box',
    own: () => ({ placeholder: hint('text'), defaultValue: settings.inputDefaultValueConfig() }),
  },
  PASSWORD: {
    baseKey: 'password_box',
    own: () => ({ placeholder: hint('password'), defaultValue: settings.passwordDefaultValueConfig() }),
  },
  DATEPICKER: {
    baseKey: 'datepicker_box',
    link: 'DATEPICKER_LINK',
    own: () => ({ format: settings.timeFormatConfig(), defaultValue: settings.defaultTimeConfig() }),
  },
  PATH_INPUT: {
    baseKey: 'path_input_box',
    link: 'PATH_INPUT_LINK',
    own: () => ({
      selectType: settings.fileTypeConfig(),
      filter: settings.fileFilterConfig(),
      placeholder: hint('file'),
      defaultPath: settings.defaultFolderConfig(),
    }),
  },
  RADIO_GROUP: {
    baseKey: 'radio_box',
    link: 'OPTIONS_SINGLE_LINK',
    own: () => ({
      options: settings.optionsConfig(),
      defaultValue: settings.defaultSingleOptionConfig(),
      direction: settings.directionConfig(),
    }),
  },
  CHECKBOX_GROUP: {
    baseKey: 'check_box',
    link: 'OPTIONS_MULTI_LINK',
    own: () => ({
      options: settings.optionsConfig(),
      defaultValue: settings.defaultMultiOptionConfig(),
      direction: settings.directionConfig(),
    }),
  },
  SINGLE_SELECT: {
    baseKey: 'single_select_box',
    link: 'OPTIONS_SINGLE_LINK',
    own: () => ({
      options: settings.optionsConfig(),
      placeholder: hint('one'),
      defaultValue: settings.defaultSingleOptionConfig(),
    }),
  },
  MULTI_SELECT: {
    baseKey: 'multi_select_box',
    link: 'OPTIONS_MULTI_LINK',
    own: () => ({
      options: settings.optionsConfig(),
      placeholder: hint('several'),
      defaultValue: settings.defaultMultiOptionConfig(),
    }),
  },
  TEXT_DESC: {
    own: () => ({
      fontFamily: settings.fontFamilyConfig(),
      fontSize: settings.fontSizeConfig(),
      fontStyle: settings.fontStyleConfig(),
      textContent: settings.textContentConfig(),
    }),
  },
}

const keysOf = <Key extends string>(record: Partial<Record<Key, unknown>>) =>
  Object.keys(record).filter((key): key is Key => key in record)

/** Returns the number for the name of a new control, such as 3 if the last control is named `input_box_2`. */
export function nextBindNumber(controls: readonly DialogControl[], baseKey: string): number {
  const numbers = controls
    .map(({ bind }) => toPlainText(bind?.value))
    .filter((name) => name.includes(baseKey))
    .map((name) => name.replace(`${baseKey}_`, ''))
    .filter((rest) => /^\d*$/.test(rest))
  return Math.max(0, ...numbers.map(Number)) + 1
}

/** Creates a control for a dialog, with a name that none of the existing controls has. */
export function createDialogControl(
  kind: DesignedKind,
  existingControls: readonly DialogControl[] = [],
): DialogControl {
  const { baseKey, link, own } = kinds[kind]
  const name = t(`dialogControl.${kind}`)
  const all = baseKey
    ? {
        label: settings.labelSetting(name),
        ...own(),
        bind: settings.bindSetting(baseKey, nextBindNumber(existingControls, baseKey)),
        required: settings.requiredConfig(),
      }
    : own()
  return updateLinkedSettings({
    id: generateUuid(),
    dialogFormType: kind,
    dialogFormName: name,
    configKeys: keysOf<SettingName>(all),
    conditionalFnKey: link,
    ...all,
  })
}

/** Creates the list of controls that the user can add to a dialog: one of each kind. */
export const dialogControlCatalogue = (): DialogControl[] =>
  keysOf(kinds).map((kind) => createDialogControl(kind))

/**
 * Updates a stored control to this version of the client: adds new settings, and translates all labels to the
 * language of the user. The values of the settings are kept.
 */
export function migrateStoredControl(stored: DialogControl): DialogControl {
  if (!Object.hasOwn(kinds, stored.dialogFormType)) return stored
  const current = createDialogControl(stored.dialogFormType)
  const configKeys = union(current.configKeys, stored.configKeys)
  const control = { ...stored, ...current, configKeys, id: stored.id }
  // Set `selectType` first, because it determines which other settings the control has.
  if (control.selectType && stored.selectType) control.selectType.value = stored.selectType.value
  for (const name of updateLinkedSettings(control).configKeys) {
    const setting = control[name]
    const value = stored[name]?.value
    if (!setting || value === undefined) continue
    const [piece] = getValueItems(setting.value)
    setting.value = piece && typeof value === 'string' ? [{ ...piece, value }] : value
  }
  return updateLinkedSettings(control)
}
