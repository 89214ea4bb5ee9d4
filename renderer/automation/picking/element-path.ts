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

/** The value of an attribute or locator, in the format that the input fields for values need. */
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

/**
 * A step in the path of an element, in the format that the path editor uses. The format is the same for
 * elements of web pages and of desktop programs.
 */
export interface ElementPathDir {
  _version: 'web_1' | 'uia_1' | 'jab_1' | 'v1'
  /** True if the engine needs this step. The user can then neither disable nor delete the step. */
  _checkDisabled?: boolean
  tag: string
  /** The name of the step, which the user can edit. `tag` keeps the previous name. */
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

/**
 * Returns the parts of a value. Numbers aren't converted to text, so that the engine gets the same value back
 * if the user doesn't edit it.
 */
const unwrapSpecial = (value?: PathNode[string]): PathPiece[] =>
  isSpecial(value) ? value.value : [{ type: 'other', value: value ?? '' }]

/**
 * Returns the text of a value. The value can have the format of the engine, or the format in which the path
 * editor saves values.
 */
export const getPlainText = (value?: PathNode[string]) =>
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

/**
 * Converts the path of an element to the format of the path editor. The lists of the engine may contain null,
 * which is skipped.
 */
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

/**
 * Returns the locators of a web element that the user can edit. Elements in a shadow root have no XPath,
 * because an XPath can't find them. Elements in a frame have the XPath of the frame instead of the address of
 * the page.
 */
export function webElementToAttrs(path?: WebPath): AttrFormItem[] {
  if (!path) return []
  return ([path.isFrame ? 'iframeXpath' : 'url', 'xpath', 'cssSelector'] as const)
    .filter((name) => name !== 'xpath' || !path.shadowRoot)
    .map((name) => toAttrFormItem(name, path[name]))
}

/**
 * Converts the edited locators to fields of a web path. The caller has to merge these fields into the path of
 * the element.
 */
export const attrsToWebElement = (items: readonly AttrFormItem[]): WebPath => valuesByName(items)
