import {
  SHADOW_TAG,
  type ElementData,
  type MatchRule,
  type PathNode,
  type PathPiece,
  type SpecialValue,
  type WebPath,
  type WebPathStep,
} from '@common/picker-protocol'
import { compact, isPlainObject } from 'es-toolkit'
import { generateUuid } from '@/foundation/helpers/ids'

const matchRulesAll = [
  { label: 'pickRules.equal', value: 0 },
  { label: 'pickRules.wildcard', value: 1 },
  { label: 'pickRules.regex', value: 2 },
] as const
const matchRulesEqualOnly = matchRulesAll.slice(0, 1)

/** The value of an attribute or a locator, as a value editor takes it. */
export interface AttrFormItem {
  key: string
  name: string
  types: 'Any'
  value: PathPiece[]
  uniqueKey: string
}

export interface PathAttr {
  name: string
  type: MatchRule
  checked: boolean
  variableValue: AttrFormItem
  _typesPattern: readonly (typeof matchRulesAll)[number][]
  _nameDisabled?: boolean
}

/** A step of a path as it is edited, whatever application it leads through. */
export interface ElementPathDir {
  _version: 'web_1' | 'uia_1' | 'jab_1' | 'v1'
  /** The engine needs the step: it can be neither switched off nor deleted. */
  _checkDisabled?: boolean
  tag: string
  /** The name as it is edited. */
  value: string
  checked: boolean
  attrs: PathAttr[]
}

type Version = ElementPathDir['_version']

function matchRuleOptions(version: Version, name: string): PathAttr['_typesPattern'] {
  if (name === 'index') return version === 'v1' ? [] : matchRulesEqualOnly
  return version === 'web_1' ? matchRulesAll : matchRulesEqualOnly
}

const isSpecial = (value: unknown): value is SpecialValue =>
  isPlainObject(value) && value.rpa === 'special' && Array.isArray(value.value)

const wrapSpecial = (value: PathPiece[]): SpecialValue => ({ rpa: 'special', value })

/** A number stays one until it is edited, so the engine gets back what it gave. */
const unwrapSpecial = (value?: PathNode[string]): PathPiece[] =>
  isSpecial(value) ? value.value : [{ type: 'other', value: value ?? '' }]

/** The same for a value that was edited and one that wasn't. */
export const plainText = (value?: PathNode[string]) =>
  unwrapSpecial(value)
    .map((piece) => piece.value)
    .join('')

const toAttrFormItem = (name: string, value?: PathNode[string]): AttrFormItem => ({
  key: name,
  name,
  types: 'Any',
  value: unwrapSpecial(value),
  uniqueKey: generateUuid(),
})

export const newPathAttr = (version: Version, name = '', value?: PathNode[string]): PathAttr => ({
  name,
  type: 0,
  checked: false,
  variableValue: toAttrFormItem(name, value),
  _typesPattern: matchRuleOptions(version, name),
})

export const newPathDir = (version: Version, name: string): ElementPathDir => ({
  _version: version,
  tag: name,
  value: name,
  checked: true,
  attrs: [],
})

const fromWebStep = ({ tag, value, checked, attrs }: WebPathStep): ElementPathDir => ({
  ...newPathDir('web_1', value || tag),
  _checkDisabled: tag === SHADOW_TAG,
  checked: checked === true,
  attrs: compact(attrs ?? []).map((attr) => ({
    ...newPathAttr('web_1', attr.name, attr.value),
    type: attr.type ?? 0,
    checked: attr.checked === true,
    _nameDisabled: true,
  })),
})

const fromNode = (version: Version, { tag_name, checked, disable_keys, ...fields }: PathNode) => ({
  ...newPathDir(version, tag_name),
  checked: checked !== false,
  attrs: Object.entries(fields).map(([name, value]) => ({
    ...newPathAttr(version, name, value),
    checked: !disable_keys?.includes(name),
  })),
})

/** The engine's lists may hold nulls, which are passed over. */
export function elementPathFromEngine(type: string, path: ElementData['path']): ElementPathDir[] {
  if (!Array.isArray(path)) return type === 'web' ? compact(path?.pathDirs ?? []).map(fromWebStep) : []
  const version = type === 'uia' || type === 'jab' ? (`${type}_1` as const) : 'v1'
  return compact(path).map((node) => fromNode(version, node))
}

export const webPathDirsToEngine = (steps: readonly ElementPathDir[]): WebPathStep[] =>
  steps.map(({ tag, value, checked, attrs }) => ({
    tag: value || tag,
    value,
    checked,
    attrs: attrs.map(({ name, checked, type, variableValue }) => ({
      name,
      checked,
      type,
      value: wrapSpecial(variableValue.value),
    })),
  }))

const valuesByName = (items: readonly Pick<AttrFormItem, 'name' | 'value'>[]) =>
  Object.fromEntries(items.map(({ name, value }) => [name, wrapSpecial(value)]))

export const pathDirsToEngineNodes = (steps: readonly ElementPathDir[]): PathNode[] =>
  steps.map(({ value, checked, attrs }) => ({
    tag_name: value,
    checked,
    disable_keys: attrs.filter((attr) => !attr.checked).map(({ name }) => name),
    ...valuesByName(attrs.map(({ name, variableValue }) => ({ name, value: variableValue.value }))),
  }))

/** The locators that apply: no XPath reaches into a shadow root, and a frame is found by its own. */
export function webElementToAttrs(path?: WebPath): AttrFormItem[] {
  if (!path) return []
  return ([path.isFrame ? 'iframeXpath' : 'url', 'xpath', 'cssSelector'] as const)
    .filter((name) => name !== 'xpath' || !path.shadowRoot)
    .map((name) => toAttrFormItem(name, path[name]))
}

/** To be laid over the web path. */
export const attrsToWebElement = (items: readonly AttrFormItem[]): WebPath => valuesByName(items)
