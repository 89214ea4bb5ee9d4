import { dropNulls } from '@/foundation/helpers/drop-nulls'
import { parseJson } from '@/foundation/helpers/parse-json'
import { isPlainObject, isString, mapValues } from 'es-toolkit'
import { get, orNoRows, post } from '../request'

/** One piece of a parameter's value; the value is its pieces in a row. */
export interface ValueItem {
  type: 'other' | 'str' | 'python' | 'var' | 'g_var' | 'p_var' | 'element'
  value: string
  /** Of an element: its id in the robot's library. */
  data?: string
  varId?: string
}

/** Text-like controls hold pieces, choices their own value, tables records or their JSON text. */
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

/** The settings of a parameter's controls; each control reads its own. */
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

/** Computes a property of a parameter, mostly `$this.<key>.show`, from the other parameters. */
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
  /** The variable type of its value. */
  types?: string
  /** `type` names its controls, joined by "_". */
  formType?: { type: string; params?: FormTypeParams }
  value?: FormValue
  default?: FormValue
  show?: boolean
  /** "advanced" moves an input to the advanced list. */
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
  /** Empty where the service names none. */
  version: string | number
  title: string
  anotherName?: string
  icon?: string
  src?: string
  /** The sentence of its row. */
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

/** An atom, or with `atomics` a group of them. */
export interface PaletteNode {
  key: string
  title: string
  icon?: string
  iconColor?: string
  /** There is a newer version of it than the one in use. */
  dot?: boolean
  atomics?: PaletteNode[]
}

interface FavoriteAtom extends PaletteNode {
  likeId: string
}

export interface VariableType {
  key: string
  desc: string
  /** The places that offer it, separated by commas. */
  channel: string
  /** A sample of such a value. */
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

/** What has no title is still listed, and only what holds something is a group. */
const toPaletteNode = <Node extends PaletteNode>(node: Node): Node => ({
  ...node,
  title: node.title ?? '',
  atomics: node.atomics?.length ? node.atomics.map(toPaletteNode) : undefined,
})

export async function atomNewTree(): Promise<AtomMeta> {
  const answer: Partial<AtomMeta> = dropNulls(JSON.parse(await post<string>('/api/robot/atom-new/tree')))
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

const definitionsIn = (texts: (string | undefined)[]) =>
  texts
    .map((text) => dropNulls(parseJson(text)))
    .filter(isDefinition)
    .map((definition) => ({ ...definition, version: definition.version ?? '' }))

/** The newest definitions of those keys that the service knows. */
export const atomNewList = async (keys: string[]) => {
  const atoms = await orNoRows(post<{ atomContent?: string }[] | null>('/api/robot/atom-new/list', { keys }))
  return definitionsIn(atoms.map(({ atomContent }) => atomContent))
}

/** Those of a whole group. */
export const getListByParentKey = async (parentKey: string) =>
  definitionsIn(await orNoRows(post<string[] | null>('/api/robot/atom/getListByParentKey', { parentKey })))

export const atomLikeList = async () =>
  (await orNoRows(get<FavoriteAtom[] | null>('/api/robot/atomLike/list'))).map(toPaletteNode)
export const atomLikeCreate = (atom: { atomKey: string }) => get('/api/robot/atomLike/create', atom)
export const atomLikeCancel = (like: { likeId: string }) => get('/api/robot/atomLike/cancel', like)
