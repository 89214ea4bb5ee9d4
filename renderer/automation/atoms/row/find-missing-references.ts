import type { FormItem, ValueItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { useElementsStore } from '../../elements/elements-store'
import { useCvStore } from '../../elements/images/cv-store'
import type { FlowNode } from '../../flow/flow-node'
import { isParameterActive } from '../../flow/form-value'
import { findValueItems } from '../../flow/references'
import { useParameterStore } from '../../project/document/parameter-store'
import { useProcessStore } from '../../project/document/process-store'
import { useVariableStore } from '../../project/document/variable-store'
import { getChosenOptions } from '../controls/options'

/**
 * Matches a value that is a single global variable, such as `gv['total']`. Longer values are expressions, in
 * which missing variables aren't searched.
 */
const GLOBAL = /^gv\[(['"])(?<name>[^'"]*)\1\]$/
const PARAMETER = /^\w+$/

function isPieceMissing({ type, value, data }: ValueItem): boolean {
  if (type === 'element' && data) {
    return [useElementsStore(), useCvStore()].every(({ isMissing }) => isMissing(data))
  }
  if (type === 'p_var') return PARAMETER.test(value) && useParameterStore().isMissing(value)
  const name = type === 'g_var' && GLOBAL.exec(value)?.groups?.name
  return name ? useVariableStore().isMissing(name) : false
}

function hasMissingReference({ formType, value }: FormItem): boolean {
  const choosesProcess = formType?.params?.filters?.some((kind) => kind === 'Process' || kind === 'PyModule')
  return choosesProcess
    ? getChosenOptions(value).some((id) => !useProcessStore().findItem(String(id)))
    : findValueItems(value).some(isPieceMissing)
}

/**
 * Returns an error message for each parameter that refers to something that doesn't exist in this robot, such
 * as an element or a variable. This happens, for example, when an action was copied from another robot.
 */
export const findMissingReferences = ({ inputList, outputList, advanced }: FlowNode): string[] =>
  [...inputList, ...outputList, ...advanced]
    .filter((item) => isParameterActive(item) && hasMissingReference(item))
    .map(({ title }) => t('common.fieldNamesMissing', { field: title }))
