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

/**
 * A value with which a robot finds an element on the screen, such as an attribute or an XPath, in the format
 * that the input fields need.
 */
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
 * A step of the path by which a robot finds an element on the screen, in the format that the path editor
 * uses. The format is the same for web pages and for desktop programs.
 */
export interface ElementPathDir {
  _version: 'web_1' | 'uia_1' | 'jab_1' | 'v1'
  /**
   * True if the engine needs this step to find the element. The user can then neither disable nor delete the
   * step.
   */
  _checkDisabled?: boolean
  tag: string
  /** The name of the step, which the user can edit. `tag` contains the name before the edit. */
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
 * Returns the parts of an attribute's value or of an XPath, such as texts and variables. Numbers aren't
 * converted to text, so that the engine gets the same value back if the user doesn't edit it.
 */
const unwrapSpecial = (value?: PathNode[string]): PathPiece[] =>
  isSpecial(value) ? value.value : [{ type: 'other', value: value ?? '' }]

/**
 * Converts an attribute's value or an XPath to plain text. The value is either a simple text or number from
 * the engine, or an object with several parts that the user has edited.
 */
export const convertPathValueToText = (value?: PathNode[string]): string =>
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
 * Converts the path of an element from the format of the engine to the format of the path editor. The lists
 * of the engine may contain null, which is skipped.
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
 * Returns the values with which a robot finds an element on a web page: the address of the page, the XPath
 * and the CSS selector. Elements in a frame have the XPath of the frame instead of the address. Elements in a
 * shadow root have no XPath.
 */
export function webElementToAttrs(path?: WebPath): AttrFormItem[] {
  if (!path) return []
  return ([path.isFrame ? 'iframeXpath' : 'url', 'xpath', 'cssSelector'] as const)
    .filter((name) => name !== 'xpath' || !path.shadowRoot)
    .map((name) => toAttrFormItem(name, path[name]))
}

/**
 * Converts the values that the user has edited, such as the XPath, back to the format of the engine. The
 * caller has to merge the result into the path of the element.
 */
export const attrsToWebElement = (items: readonly AttrFormItem[]): WebPath => valuesByName(items)
