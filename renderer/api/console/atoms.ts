import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { parseJson } from '@/foundation/helpers/parse-json'
import { isPlainObject, isString, mapValues } from 'es-toolkit'
import { get, resolveToList, post } from '../request'

/**
 * A part of a value that the user has entered, such as a piece of text or a variable. The complete value is a
 * list of these parts.
 */
export interface ValueItem {
  type: 'other' | 'str' | 'python' | 'var' | 'g_var' | 'p_var' | 'element'
  value: string
  /** If this part refers to an element (a part of a window or web page), the id of this element. */
  data?: string
  varId?: string
}

/**
 * The value of a parameter. Its type depends on the control with which the user enters it. Text fields result
 * in a list of `ValueItem`s, select boxes in the selected value, and tables in a list of objects or in the
 * JSON text of such a list.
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
 * Settings of the control with which the user edits a parameter. Each kind of control uses only some of these
 * settings.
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
 * A JavaScript expression that computes a property of a parameter from the values of other parameters. In
 * most cases, this is the property `show`, which shows or hides the parameter.
 */
export interface Dynamic {
  key: string
  expression: string
}

/** A parameter of an action: its label, its value, and the control with which the user edits this value. */
export interface FormItem {
  key: string
  title?: string
  subTitle?: string
  name?: string
  tip?: string
  placeholder?: string
  customizeTip?: string
  /** The type of the parameter's value, such as `Str` or `Browser`. */
  types?: string
  /**
   * The control with which the user edits the parameter. `type` contains the names of its parts, joined by
   * "_", such as `INPUT_VARIABLE`.
   */
  formType?: { type: string; params?: FormTypeParams }
  value?: FormValue
  default?: FormValue
  show?: boolean
  /** If this is "advanced", the form shows the parameter on the tab "Advanced". */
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
  /** The version of this action definition. Empty if the server hasn't sent a version. */
  version: string | number
  title: string
  anotherName?: string
  icon?: string
  src?: string
  /**
   * The sentence that describes an action of this kind in a flow, such as "Open @{url}". The placeholders are
   * replaced by the values of parameters.
   */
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

/**
 * An entry of the palette, from which the user adds actions to a flow: a kind of action or, if `atomics` is
 * set, a group of them.
 */
export interface PaletteNode {
  key: string
  title: string
  icon?: string
  iconColor?: string
  /**
   * True if the robot doesn't use the newest version of this reusable component. The palette then marks the
   * component with a dot.
   */
  dot?: boolean
  atomics?: PaletteNode[]
}

interface FavoriteAtom extends PaletteNode {
  likeId: string
}

export interface VariableType {
  key: string
  desc: string
  /**
   * The lists in which the user can select this variable type, separated by commas. For example, "global"
   * means that global variables can have this type.
   */
  channel: string
  /** An example of a value of this variable type. */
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
 * Sets an empty title if the server has sent none. Removes an empty list `atomics`, because the palette would
 * show the entry as a group.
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

/** Returns the newest action definitions with these keys. Unknown keys are ignored. */
export const atomNewList = async (keys: string[]) => {
  const atoms = await resolveToList(
    post<{ atomContent?: string }[] | null>('/api/robot/atom-new/list', { keys }),
  )
  return parseDefinitions(atoms.map(({ atomContent }) => atomContent))
}

/** Returns the definitions of all actions in a group of the palette. */
export const getActionDefinitionsOfGroup = async (groupKey: string): Promise<AtomDefinition[]> =>
  parseDefinitions(
    await resolveToList(post<string[] | null>('/api/robot/atom/getListByParentKey', { parentKey: groupKey })),
  )

export const atomLikeList = async () =>
  (await resolveToList(get<FavoriteAtom[] | null>('/api/robot/atomLike/list'))).map(toPaletteNode)
export const atomLikeCreate = (atom: { atomKey: string }) => get('/api/robot/atomLike/create', atom)
export const atomLikeCancel = (like: { likeId: string }) => get('/api/robot/atomLike/cancel', like)
