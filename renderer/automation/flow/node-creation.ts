import { unionBy } from 'es-toolkit'
import type { AtomDefinition, FormItem, ValueItem } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { isComponentAtomKey, isSmartComponentKey } from './atom-keys'
import { isGroupAction } from './blocks'
import type { FlowNode, SavedItem } from './flow-node'
import { getFormTypeParts, objectVariableTypes } from './form-type'
import { getValueItems } from './form-value'
import { newNodeId, nextResultVarName } from './names'

const exceptionKeys = ['__skip_err__', '__retry_time__', '__retry_interval__']
const PRINT_RESULT_KEY = '__res_print__'

type Parameters = Pick<AtomDefinition, 'inputList' | 'outputList' | 'advanced' | 'exception'>

/** What must be known about a flow to insert a new action at a certain position. */
export interface InsertionPoint {
  /** The advanced parameters that all kinds of actions have in common. */
  common: readonly FormItem[]
  /**
   * The names of all variables that are already used. The variables of each new action are added to this set.
   */
  names: Set<string>
  nearestVariableOf: (type: string) => ValueItem | undefined
}

export const getBasicInputs = ({ inputList = [] }: Parameters) =>
  inputList.filter(({ level }) => level !== 'advanced')

export const getAdvancedInputs = ({ inputList = [] }: Parameters) =>
  inputList.filter(({ level }) => level === 'advanced')

export const excludeExceptionParameters = (parameters: readonly FormItem[]): FormItem[] =>
  parameters.filter(({ key }) => !exceptionKeys.includes(key))

export const getExceptionParameters = ({ exception }: Parameters, common: readonly FormItem[]) =>
  exception ?? common.filter(({ key }) => exceptionKeys.includes(key))

function advancedItems(definition: Parameters, common: readonly FormItem[]): FormItem[] {
  const hasResult = definition.outputList?.length !== 0
  const offered = excludeExceptionParameters(common).filter(
    ({ key }) => hasResult || key !== PRINT_RESULT_KEY,
  )
  return definition.advanced ?? unionBy(getAdvancedInputs(definition), offered, ({ key }) => key)
}

export function withInitialValue(item: FormItem, insertionPoint?: InsertionPoint): FormItem {
  const value = item.default ?? ''
  const { types = '', formType } = item
  const above = objectVariableTypes.includes(types) ? insertionPoint?.nearestVariableOf(types) : undefined
  if (above) return { ...item, value: [{ type: above.type, value: above.value }] }

  const isText = getFormTypeParts(item).includes('INPUT') || formType?.type === 'PICK'
  return { ...item, value: isText ? [{ type: 'other', value: String(value) }] : value }
}

function withResultName(output: FormItem, names: Set<string>): FormItem {
  const name = output.formType?.type === 'RESULT' ? nextResultVarName(output.key, names) : ''
  return { ...output, value: [{ type: 'var', value: name }] }
}

export function createFlowNode(definition: AtomDefinition, insertionPoint: InsertionPoint): FlowNode {
  const { key, title, outputList = [] } = definition
  const started = (items: FormItem[]) => items.map((item) => withInitialValue(item, insertionPoint))
  const bringsValues = isComponentAtomKey(key) || isSmartComponentKey(key)
  return {
    ...definition,
    id: newNodeId(key),
    alias: title,
    inputList: bringsValues ? getBasicInputs(definition) : started(getBasicInputs(definition)),
    outputList: outputList.map((output) => withResultName(output, insertionPoint.names)),
    advanced: started(advancedItems(definition, insertionPoint.common)),
    exception: started(getExceptionParameters(definition, insertionPoint.common)),
  }
}

/**
 * Returns the changed definition of an action with initial values for its outputs and its advanced
 * parameters. Outputs that existed before keep the variables in which their results are stored.
 */
export function rebuildOutputs<Definition extends Parameters>(
  definition: Definition,
  savedOutputs: readonly SavedItem[],
  { common, names }: Pick<InsertionPoint, 'common' | 'names'>,
): Definition {
  const taken = new Set([
    ...names,
    ...savedOutputs.flatMap(({ value }) => getValueItems(value)).map(({ value }) => value),
  ])
  const outputList = (definition.outputList ?? []).map((output) => {
    const saved = savedOutputs.find(({ key }) => key === output.key)
    return saved ? { ...output, value: saved.value } : withResultName(output, taken)
  })
  return {
    ...definition,
    outputList,
    advanced: advancedItems(definition, common).map((item) => withInitialValue(item)),
    exception: getExceptionParameters(definition, common).map((item) => withInitialValue(item)),
  }
}

const defaultBaseForm = (): FormItem[] => [
  {
    key: 'baseName',
    title: t('taskName'),
    formType: { type: 'INPUT', params: { values: [] } },
    noInput: true,
  },
  { key: 'anotherName', title: t('taskAlias'), formType: { type: 'INPUT', params: { values: ['string'] } } },
]

/**
 * Creates the two parameters that every action has: the name of its kind, which can't be edited, and the
 * alias, a name that the user can choose.
 */
export function buildBaseForm(
  { key, title, baseForm = defaultBaseForm() }: Pick<AtomDefinition, 'key' | 'title' | 'baseForm'>,
  alias = '',
): FormItem[] {
  return baseForm.map((item) => ({
    ...item,
    ...(isGroupAction(key) && { title: t('arrange.groupName') }),
    value: [{ type: 'str', value: item.key === 'baseName' ? title : alias }],
  }))
}
