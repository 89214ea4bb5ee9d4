import { union } from 'es-toolkit'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { piecesOf } from '../flow/form-value'
import type { DesignedKind, DialogControl, DialogSettings, LinkRuleName, SettingName } from './design'
import { applyLinkRule } from './link-rules'
import { textOf } from './runtime-form'
import * as settings from './settings'

interface Kind {
  /** The beginning of its result names; none for a control that gives no answer. */
  baseKey?: string
  link?: LinkRuleName
  /** Those between its label and its result name, in their order. */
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

/** One more than the highest in use, so that a removed control's name isn't given out again meanwhile. */
export function nextBindNumber(controls: readonly DialogControl[], baseKey: string): number {
  const numbers = controls
    .map(({ bind }) => textOf(bind?.value))
    .filter((name) => name.includes(baseKey))
    .map((name) => name.replace(`${baseKey}_`, ''))
    .filter((rest) => /^\d*$/.test(rest))
  return Math.max(0, ...numbers.map(Number)) + 1
}

/** A new control, whose result name none of the others has. */
export function newControl(kind: DesignedKind, others: readonly DialogControl[] = []): DialogControl {
  const { baseKey, link, own } = kinds[kind]
  const name = t(`dialogControl.${kind}`)
  const all = baseKey
    ? {
        label: settings.labelSetting(name),
        ...own(),
        bind: settings.bindSetting(baseKey, nextBindNumber(others, baseKey)),
        required: settings.requiredConfig(),
      }
    : own()
  return applyLinkRule({
    id: generateUuid(),
    dialogFormType: kind,
    dialogFormName: name,
    configKeys: keysOf<SettingName>(all),
    conditionalFnKey: link,
    ...all,
  })
}

/** One control of each kind. */
export const dialogControlCatalogue = (): DialogControl[] => keysOf(kinds).map((kind) => newControl(kind))

/**
 * A stored control with the titles and choices of today, in the user's language. Its values stay, and so do the
 * settings that another version has given it.
 */
export function refreshControl(stored: DialogControl): DialogControl {
  if (!Object.hasOwn(kinds, stored.dialogFormType)) return stored
  const current = newControl(stored.dialogFormType)
  const configKeys = union(current.configKeys, stored.configKeys)
  const control = { ...stored, ...current, configKeys, id: stored.id }
  // First, since it decides which settings there are.
  if (control.selectType && stored.selectType) control.selectType.value = stored.selectType.value
  for (const name of applyLinkRule(control).configKeys) {
    const setting = control[name]
    const value = stored[name]?.value
    if (!setting || value === undefined) continue
    const [piece] = piecesOf(setting.value)
    setting.value = piece && typeof value === 'string' ? [{ ...piece, value }] : value
  }
  return applyLinkRule(control)
}
