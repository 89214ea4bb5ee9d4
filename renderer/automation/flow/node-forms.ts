import { isEqual, omit, unionBy } from 'es-toolkit'
import type { AtomDefinition, FormItem, FormValue, ValueItem } from '@/api/console/atoms'
import { quoteLongNumbers } from '@/foundation/transport/exact-numbers'
import {
  mapParameterLists,
  parameterLists,
  type FlowNode,
  type NodeFlags,
  type SavedItem,
  type SavedNode,
} from './flow-node'
import { isObjectOrArray, isValueList } from './form-value'
import {
  getAdvancedInputs,
  excludeExceptionParameters,
  getExceptionParameters,
  getBasicInputs,
  withInitialValue,
} from './node-creation'

const flagsOf = ({ disabled, breakpoint, pendingConfirm }: NodeFlags): NodeFlags => ({
  ...(disabled && { disabled: true }),
  ...(breakpoint && { breakpoint: true }),
  ...(pendingConfirm === true && { pendingConfirm }),
})

const toSavedPiece = (piece: ValueItem): ValueItem =>
  piece.varId ? piece : { type: piece.type, value: piece.value, ...(piece.data && { data: piece.data }) }

export const toSavedValue = (value: FormValue | undefined): FormValue | undefined =>
  isValueList(value) ? value.map(toSavedPiece) : value

const toSavedItem = ({ key, value, show }: FormItem): SavedItem => ({
  key,
  value: toSavedValue(value),
  ...(show !== undefined && { show }),
})

export function toSavedNode(node: SavedNode): SavedNode {
  const { key, version, id, alias } = node
  return {
    key,
    version,
    id,
    alias,
    ...mapParameterLists((list) => (node[list] ?? []).map(toSavedItem)),
    ...flagsOf(node),
  }
}

const findByKey = (items: SavedItem[] | undefined, key: string) => items?.find((item) => item.key === key)

/**
 * Returns a parameter with its saved value. The default value is used only if no value was saved. A saved
 * `false`, `0` or empty text is kept.
 */
const overlaid = (item: FormItem, saved: SavedItem | undefined): FormItem => ({
  ...item,
  value: saved?.value ?? item.default ?? item.value ?? '',
  ...(saved?.show !== undefined && { show: saved.show }),
})

const discardedResult: ValueItem[] = [{ type: 'var', value: '_' }]

/**
 * Combines a saved action with its action definition. The action gets the version of this definition. If the
 * definition has no list of inputs, the saved inputs are kept.
 */
export function toEditorNode(
  saved: SavedNode,
  definition: AtomDefinition,
  common: readonly FormItem[],
): FlowNode {
  const savedAdvanced = (item: FormItem) => findByKey(saved.advanced, item.key)
  const advanced = unionBy(
    getAdvancedInputs(definition),
    [...(definition.advanced ?? []), ...excludeExceptionParameters(common)].filter(savedAdvanced),
    ({ key }) => key,
  )
  const exception = getExceptionParameters(definition, common).map((item) =>
    overlaid(item, findByKey(saved.exception, item.key) ?? withInitialValue(item)),
  )
  const { inputList } = definition
  return {
    ...definition,
    version: definition.version || saved.version,
    id: saved.id,
    alias: saved.alias,
    inputList: inputList
      ? getBasicInputs(definition).map((item) => overlaid(item, findByKey(saved.inputList, item.key)))
      : (saved.inputList ?? []),
    outputList: (definition.outputList ?? []).map((item, index) => {
      const output = saved.outputList?.[index]
      return overlaid(item, { ...output, key: item.key, value: output?.value || discardedResult })
    }),
    advanced: unionBy(
      advanced.map((item) => overlaid(item, savedAdvanced(item))),
      (!inputList && saved.advanced) || [],
      ({ key }) => key,
    ),
    exception: unionBy(exception, saved.exception ?? [], ({ key }) => key),
    ...flagsOf(saved),
  }
}

export const createNodeForMissingDefinition = (saved: SavedNode): FlowNode => ({
  ...saved,
  ...mapParameterLists((list) => saved[list] ?? []),
  title: saved.alias,
  isUnknown: true,
})

export const withNodeFlag = (node: SavedNode, flag: keyof NodeFlags, isOn: boolean): SavedNode =>
  isOn ? { ...node, [flag]: true } : omit(node, [flag])

/** Sets parameter values of an action. Returns the same object if no value has changed. */
export function withParameterValues(node: FlowNode, values: Record<string, FormValue | undefined>): FlowNode {
  const searched = [...node.advanced, ...node.exception, ...node.inputList, ...node.outputList]
  const changed = new Map<FormItem, FormItem>()
  for (const [key, value] of Object.entries(values)) {
    const item = searched.find((candidate) => candidate.key === key)
    // An emptied control may report `undefined`. Save an empty text instead, because a missing value would be
    // replaced by the default value.
    if (item && !isEqual(toSavedValue(item.value), toSavedValue(value ?? ''))) {
      changed.set(item, { ...item, value: value ?? '' })
    }
  }
  if (changed.size === 0) return node
  return { ...node, ...mapParameterLists((list) => node[list].map((item) => changed.get(item) ?? item)) }
}

const hasKey = (value: unknown): value is Record<string, unknown> =>
  isObjectOrArray(value) && typeof value.key === 'string'

const isItemList = (list: unknown) => list == null || (Array.isArray(list) && list.every(hasKey))

export const isSavedNodeList = (value: unknown): value is SavedNode[] =>
  Array.isArray(value) &&
  value.every(
    (node) =>
      hasKey(node) && typeof node.id === 'string' && parameterLists.every((list) => isItemList(node[list])),
  )

/**
 * Parses the stored actions of a flow. Returns `undefined` if the text isn't a valid list of actions. For a
 * flow that was never saved, there is no text, and the result is an empty list.
 */
export function parseProcessJson(text: string | null): SavedNode[] | undefined {
  try {
    const nodes: unknown = JSON.parse(quoteLongNumbers(text || '[]'))
    return isSavedNodeList(nodes) ? nodes : undefined
  } catch {
    return undefined
  }
}
