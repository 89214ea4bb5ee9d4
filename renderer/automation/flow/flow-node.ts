import type { AtomDefinition, FormItem } from '@/api/console/atoms'

export const parameterLists = ['inputList', 'outputList', 'advanced', 'exception'] as const

export type ParameterLists = Record<(typeof parameterLists)[number], FormItem[]>

export type SavedItem = Pick<FormItem, 'key' | 'value' | 'show'>

/** Each is there only while it is true. */
export interface NodeFlags {
  disabled?: boolean
  breakpoint?: boolean
  /** Drafted by the AI and not yet accepted. */
  pendingConfirm?: boolean
}

/** A node as a process stores it. It is never changed, only replaced. */
export interface SavedNode extends NodeFlags, Partial<Record<keyof ParameterLists, SavedItem[]>> {
  key: string
  version: string | number
  id: string
  alias: string
}

/** A node with all that its definition says about it. It shares its parts: copy before you change one. */
export interface FlowNode extends Omit<AtomDefinition, keyof ParameterLists>, ParameterLists, NodeFlags {
  id: string
  alias: string
  /** No definition is known for it; its parameters are the bare saved ones. */
  isUnknown?: boolean
}

/** A node as the list shows it. */
export interface FlowRow extends FlowNode {
  index: number
  /** 1 at the top; the body of a block is one deeper than its markers. */
  level: number
  nodeError: string[]
  hasFold: boolean
  isOpen: boolean
  checked: boolean
}

/** The four lists, each changed in the same way. */
export const mapLists = <Item>(
  change: (list: keyof ParameterLists) => Item[],
): Record<keyof ParameterLists, Item[]> => ({
  inputList: change('inputList'),
  outputList: change('outputList'),
  advanced: change('advanced'),
  exception: change('exception'),
})

export const allParameters = (lists: Partial<ParameterLists>): FormItem[] =>
  parameterLists.flatMap((list) => lists[list] ?? [])
