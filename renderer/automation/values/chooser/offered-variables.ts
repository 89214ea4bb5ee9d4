/*
 * Turns the variables that a page provides into the entries of the variable chooser, one list for
 * each tab. getOfferedVariables reduces the three sources to one common shape, and the other
 * functions derive the inserted item, the texts and the functions from such an entry. Flow
 * variables also keep their `origin`, which the row description and the fields of a dialog result
 * need.
 */
import type { ValueItem, VariableType } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { dialogResultFields } from '../../dialog-form/result-fields'
import type { FlowVariable } from '../../flow/flow-variables'
import { objectVariableTypes } from '../../flow/form-type'
import { joinTexts } from '../value-items'
import type { AvailableVariables } from '../available-variables'

/**
 * Each name is a method of `AvailableVariables` and also a translation key for `t`, so these must
 * change together.
 */
export const variableTabs = ['processVariables', 'globalVariables', 'configParameters'] as const
type VariableTab = (typeof variableTabs)[number]

export interface OfferedVariable {
  name: string
  varType: string
  varDescribe?: string
  /**
   * The output of an action that is stored in this variable. Undefined for global variables and parameters.
   */
  origin?: FlowVariable
}

export type VariableFunction = Pick<
  NonNullable<VariableType['funcList']>[number],
  'funcDesc' | 'resDesc' | 'useSrc'
>

/** Removes duplicates: if several actions set the same variable, only the first of them is kept. */
function uniqueVariables(entries: readonly FlowVariable[]): FlowVariable[] {
  const seen = new Set<string>()
  // An entry stays if it adds at least one new name to `seen`. The result depends on the order of
  // the entries, and an entry without names is dropped.
  return entries.filter(({ value }) => {
    const before = seen.size
    for (const piece of value) seen.add(piece.value)
    return seen.size > before
  })
}

const isObjectType = (type = '') => objectVariableTypes.includes(type)

export function getOfferedVariables(
  offer: AvailableVariables,
  tab: VariableTab,
  { varType, forResult = false }: { varType?: string; forResult?: boolean },
): OfferedVariable[] {
  if (tab === 'processVariables') {
    // Duplicates are removed before the types are compared, so the first action decides the type:
    // `total`, set as Int in row 1 and as Str in row 4, is offered as Int. The final reversal puts
    // the variable set last at the top.
    return uniqueVariables(offer.processVariables?.(forResult) ?? [])
      .filter(({ types }) => !isObjectType(varType) || types === varType)
      .map((origin) => ({ name: joinTexts(origin.value), varType: origin.types, origin }))
      .reverse()
  }

  const isGlobal = tab === 'globalVariables'
  // Global variables are only divided into objects and other values, so an Excel object is also
  // offered where a browser is wanted.
  const variables = isGlobal
    ? offer
        .globalVariables?.()
        .filter((entry) => !varType || isObjectType(entry.varType) === isObjectType(varType))
    : offer.configParameters?.()
  // A source that the page doesn't provide gives an empty list.
  return (variables ?? []).map(({ varName, varType: type, varDescribe }) => ({
    name: varName,
    varType: type,
    varDescribe,
  }))
}

/** Returns the `ValueItem` that is inserted into a text field when the user chooses a variable. */
export function toVariableReference({ name }: OfferedVariable, tab: VariableTab): ValueItem {
  if (tab === 'globalVariables') return { type: 'g_var', value: `gv['${name}']` }
  return { type: tab === 'processVariables' ? 'var' : 'p_var', value: name }
}

export function describeDefinition({ origin, varDescribe }: OfferedVariable, tab: VariableTab): string {
  if (origin) return t('variableChooser.row', { row: origin.rowNum, alias: origin.anotherName })
  return varDescribe ? t('variableChooser.described', { what: t(tab), description: varDescribe }) : t(tab)
}

export const getVariableTitle = ({ name, varType }: OfferedVariable, types: Record<string, VariableType>) =>
  `${name} (${types[varType]?.desc ?? varType})`

/**
 * The fields of a dialog result depend on the action that showed the dialog, so they come from
 * `origin` and not from the type.
 */
export const getVariableFunctions = (
  { varType, origin }: OfferedVariable,
  types: Record<string, VariableType>,
): VariableFunction[] =>
  varType === 'DialogResult' && origin ? dialogResultFields(origin) : (types[varType]?.funcList ?? [])
