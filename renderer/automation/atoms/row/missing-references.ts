/*
 * Finds the parameters of an action that point to something the robot doesn't have, and returns
 * one translated message for each, built from the parameter's title. Hidden parameters are
 * skipped. A parameter that chooses processes is checked by id in the process store; the value of
 * any other one is split into pieces, and one missing piece is enough to report it.
 */
import type { FormItem, ValueItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { useElementsStore } from '../../elements/elements-store'
import { useCvStore } from '../../elements/images/cv-store'
import type { FlowNode } from '../../flow/flow-node'
import { isItemShown } from '../../flow/form-value'
import { piecesWithin } from '../../flow/references'
import { useParameterStore } from '../../project/document/parameter-store'
import { useProcessStore } from '../../project/document/process-store'
import { useVariableStore } from '../../project/document/variable-store'
import { chosenValues } from '../controls/options'

/** Anything longer is an expression. */
const GLOBAL = /^gv\[(['"])(?<name>[^'"]*)\1\]$/
const PARAMETER = /^\w+$/

function isPieceMissing({ type, value, data }: ValueItem): boolean {
  // An element may be stored in either store, so it is missing only if both lack it.
  if (type === 'element' && data) return [useElementsStore(), useCvStore()].every(({ lacks }) => lacks(data))
  if (type === 'p_var') return PARAMETER.test(value) && useParameterStore().lacks(value)
  // `gv['total']` gives `total`, whereas `gv['total'] + 1` doesn't match, so it is never reported.
  const name = type === 'g_var' && GLOBAL.exec(value)?.groups?.name
  return name ? useVariableStore().lacks(name) : false
}

function namesWhatIsMissing({ formType, value }: FormItem): boolean {
  const choosesProcess = formType?.params?.filters?.some((kind) => kind === 'Process' || kind === 'PyModule')
  return choosesProcess
    ? chosenValues(value).some((id) => !useProcessStore().findItem(String(id)))
    : piecesWithin(value).some(isPieceMissing)
}

/** A row keeps the names of what its robot doesn't have, for instance when it was copied from another one. */
export const missingReferences = ({ inputList, outputList, advanced }: FlowNode): string[] =>
  [...inputList, ...outputList, ...advanced]
    .filter((item) => isItemShown(item) && namesWhatIsMissing(item))
    .map(({ title }) => t('common.fieldNamesMissing', { field: title }))
