import type { AtomDefinition, FormItem } from '@/api/console/atoms'

export const parameterLists = ['inputList', 'outputList', 'advanced', 'exception'] as const

export type ParameterLists = Record<(typeof parameterLists)[number], FormItem[]>

export type SavedItem = Pick<FormItem, 'key' | 'value' | 'show'>

/** Flags of an action in a flow. A flag is saved only if it is true. */
export interface NodeFlags {
  disabled?: boolean
  breakpoint?: boolean
  /** True for an action that a language model has proposed, and that the user hasn't accepted yet. */
  pendingConfirm?: boolean
}

/** An action as it is stored in its flow. Don't modify such an object: replace it by a new one. */
export interface SavedNode extends NodeFlags, Partial<Record<keyof ParameterLists, SavedItem[]>> {
  key: string
  version: string | number
  id: string
  alias: string
}

/**
 * An action of a flow, combined with its action definition. Several actions can share the same parameter
 * objects, so copy a parameter before you modify it.
 */
export interface FlowNode extends Omit<AtomDefinition, keyof ParameterLists>, ParameterLists, NodeFlags {
  id: string
  alias: string
  /**
   * True if the action definition is missing. Then the parameters have no titles or controls, only their
   * saved values.
   */
  isUnknown?: boolean
}

/** An action with the additional data that the list of actions displays. */
export interface FlowRow extends FlowNode {
  index: number
  /** The nesting level of the action: 1 outside all blocks, and one more inside each block. */
  level: number
  nodeError: string[]
  hasFold: boolean
  isOpen: boolean
  checked: boolean
}

/**
 * Calls the function for each of the four parameter lists of an action, and returns an object with the
 * results.
 */
export const mapParameterLists = <Item>(
  getItems: (list: keyof ParameterLists) => Item[],
): Record<keyof ParameterLists, Item[]> => ({
  inputList: getItems('inputList'),
  outputList: getItems('outputList'),
  advanced: getItems('advanced'),
  exception: getItems('exception'),
})

export const getAllParameters = (lists: Partial<ParameterLists>): FormItem[] =>
  parameterLists.flatMap((list) => lists[list] ?? [])
