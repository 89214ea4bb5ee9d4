import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { parseJson } from '@/foundation/helpers/parse-json'
import { isPlainObject, isString, mapValues } from 'es-toolkit'
import { get, orEmptyList, post } from '../request'

/**
 * A part of the value of a parameter, such as text or a variable. The value consists of all its parts in this
 * order.
 */
export interface ValueItem {
  type: 'other' | 'str' | 'python' | 'var' | 'g_var' | 'p_var' | 'element'
  value: string
  /** Only for elements: the id of the element in the element library of the robot. */
  data?: string
  varId?: string
}

/**
 * The value of a parameter. Its type depends on the control: text fields have a list of `ValueItem`,
 * selections have the selected value, and tables have a list of records or the same list as JSON text.
 */
export type FormValue =
  | string
  | number
  | boolean
  | null
  | ValueItem[]
  | (string | number | boolean)[]
  | object[]
  | Record<string, unknown>

export interface FormOption {
  label: string
  value: string | number | boolean
}

/**
 * The settings of the controls with which the user edits a parameter. Each control only uses some of them.
 */
export interface FormTypeParams {
  filters?: string[]
  values?: string[]
  file_type?: string
  multiple?: boolean
  defaultPath?: string
  use?: string
  format?: string
  linkage?: string
  code?: number | string
  options?: string[]
}

/**
 * An expression that computes a property of a parameter from the other parameters. In most cases, this
 * property is `show`, which shows or hides the parameter.
 */
export interface Dynamic {
  key: string
  expression: string
}

/** A parameter of an atom. */
export interface FormItem {
  key: string
  title?: string
  subTitle?: string
  name?: string
  tip?: string
  placeholder?: string
  customizeTip?: string
  /** The variable type of the parameter's value. */
  types?: string
  /** The controls with which the user edits the parameter. `type` contains their names, joined by "_". */
  formType?: { type: string; params?: FormTypeParams }
  value?: FormValue
  default?: FormValue
  show?: boolean
  /** With "advanced", the parameter is shown in the list of advanced parameters. */
  level?: string
  dynamics?: Dynamic[]
  required?: boolean
  limitLength?: (string | number)[]
  options?: FormOption[]
  min?: number
  max?: number
  step?: number
  noInput?: boolean
}

export interface AtomDefinition {
  key: string
  /** The version of the definition. Empty if the service has sent none. */
  version: string | number
  title: string
  anotherName?: string
  icon?: string
  src?: string
  /** The sentence that describes a node of this atom in the flow. */
  comment?: string
  helpManual?: string
  inputList?: FormItem[]
  outputList?: FormItem[]
  advanced?: FormItem[]
  exception?: FormItem[]
  baseForm?: FormItem[]
  noAdvanced?: boolean
  isTrigger?: boolean
}

/** An entry of the palette: an atom, or a group of atoms if `atomics` is set. */
export interface PaletteNode {
  key: string
  title: string
  icon?: string
  iconColor?: string
  /** Whether a dot marks the component, because there is a newer version than the one in use. */
  dot?: boolean
  atomics?: PaletteNode[]
}

interface FavoriteAtom extends PaletteNode {
  likeId: string
}

export interface VariableType {
  key: string
  desc: string
  /** Where the user can select this type, separated by commas. "global" stands for global variables. */
  channel: string
  /** An example of a value of this type. */
  template?: string
  funcList?: { funcDesc: string; resDesc: string; useSrc: string }[]
}

interface AtomMeta {
  atomicTree: PaletteNode[]
  atomicTreeExtend: PaletteNode[]
  commonAdvancedParameter: FormItem[]
  types: Record<string, VariableType>
}

export const emptyAtomMeta: AtomMeta = {
  atomicTree: [],
  atomicTreeExtend: [],
  commonAdvancedParameter: [],
  types: {},
}

/**
 * Sets an empty title if an entry has none. Removes an empty list of children, so that the entry is not shown
 * as a group.
 */
const toPaletteNode = <Node extends PaletteNode>(node: Node): Node => ({
  ...node,
  title: node.title ?? '',
  atomics: node.atomics?.length ? node.atomics.map(toPaletteNode) : undefined,
})

export async function atomNewTree(): Promise<AtomMeta> {
  const answer: Partial<AtomMeta> = removeNullFields(
    JSON.parse(await post<string>('/api/robot/atom-new/tree')),
  )
  const types = mapValues(answer.types ?? {}, (type) => ({ ...type, channel: type.channel ?? '' }))
  return {
    ...emptyAtomMeta,
    ...answer,
    types,
    atomicTree: (answer.atomicTree ?? []).map(toPaletteNode),
    atomicTreeExtend: (answer.atomicTreeExtend ?? []).map(toPaletteNode),
  }
}

const isDefinition = (
  content: unknown,
): content is Omit<AtomDefinition, 'version'> & Partial<AtomDefinition> =>
  isPlainObject(content) && isString(content.key)

const parseDefinitions = (texts: (string | undefined)[]) =>
  texts
    .map((text) => removeNullFields(parseJson(text)))
    .filter(isDefinition)
    .map((definition) => ({ ...definition, version: definition.version ?? '' }))

/** Returns the newest definitions of the atoms with these keys. Unknown keys are ignored. */
export const atomNewList = async (keys: string[]) => {
  const atoms = await orEmptyList(
    post<{ atomContent?: string }[] | null>('/api/robot/atom-new/list', { keys }),
  )
  return parseDefinitions(atoms.map(({ atomContent }) => atomContent))
}

/** Returns the definitions of all atoms in a group of the palette. */
export const getAtomsOfGroup = async (parentKey: string) =>
  parseDefinitions(
    await orEmptyList(post<string[] | null>('/api/robot/atom/getListByParentKey', { parentKey })),
  )

export const atomLikeList = async () =>
  (await orEmptyList(get<FavoriteAtom[] | null>('/api/robot/atomLike/list'))).map(toPaletteNode)
export const atomLikeCreate = (atom: { atomKey: string }) => get('/api/robot/atomLike/create', atom)
export const atomLikeCancel = (like: { likeId: string }) => get('/api/robot/atomLike/cancel', like)
