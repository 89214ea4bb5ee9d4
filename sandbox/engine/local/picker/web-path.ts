import { escapeRegExp } from 'es-toolkit'
import { type MatchRule, type PathValue, SHADOW_TAG, type WebPath } from '../../../../common/picker-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Query, RawStep } from './in-page/elements'

interface Attribute {
  name: string
  value: string
  type: MatchRule
  checked: boolean
}

export interface PathStep {
  tag: string
  value: string
  checked: boolean
  attrs: Attribute[]
}

/** The path of an element on a web page, after all variables in the path were replaced by their values. */
export interface PlainPath extends WebPath {
  pathDirs: PathStep[]
  url: string
  xpath: string
  cssSelector: string
  iframeXpath: string
}

export type ResolvePathValue = (value: PathValue | undefined) => string | Promise<string>

const WILDCARD: MatchRule = 1
const REGULAR_EXPRESSION: MatchRule = 2

/**
 * A CSS selector can't lead into a shadow root. So the path of an element contains several selectors, with
 * this text between them.
 */
const INTO_SHADOW = '>>>'
/**
 * The path of an element can lead through nested frames. It contains an XPath or CSS selector for each frame,
 * from the outermost to the innermost one, with this text between them.
 */
export const INTO_FRAME = '/$iframe$'

/**
 * Creates the path of an element from the descriptions of its ancestors and itself. Each step finds its
 * element by the id, or by the position among the siblings if there is no id.
 */
export function createPathSteps(elementAndAncestors: RawStep[]): PathStep[] {
  return elementAndAncestors.map(({ tag, attrs }) => ({
    tag,
    value: tag,
    checked: true,
    attrs: Object.entries(attrs).map(([name, value]) => ({
      name,
      value,
      type: 0,
      checked: name === (attrs.id ? 'id' : 'index'),
    })),
  }))
}

export const findAttribute = ({ attrs }: PathStep, wanted: string) =>
  attrs.find(({ name }) => name === wanted)

/** Converts the steps of a path to an XPath and a CSS selector, which the user can edit by hand. */
export function createXPathAndSelector(
  steps: PathStep[],
): Pick<PlainPath, 'pathDirs' | 'xpath' | 'cssSelector' | 'shadowRoot'> {
  let [xpath, cssSelector, isDrawing] = ['/html', '', false]
  for (const step of steps) {
    if (step.tag === SHADOW_TAG) {
      cssSelector += ` ${INTO_SHADOW} :host`
      continue
    }
    isDrawing ||= step.tag === 'svg'
    xpath += isDrawing ? `/*[local-name()="${step.tag}"]` : `/${step.tag}`
    cssSelector += `${cssSelector && ' > '}${step.tag}`
    for (const name of ['index', 'id', 'class']) {
      const { checked, value, type } = findAttribute(step, name) ?? {}
      if (!checked || type) continue
      xpath +=
        name === 'index' ? `[${value}]` : `[@${name}=${value?.includes('"') ? `'${value}'` : `"${value}"`}]`
      cssSelector += name === 'index' ? `:nth-of-type(${value})` : `[${name}=${JSON.stringify(value)}]`
    }
  }
  const shadowRoot = steps.some(({ tag }) => tag === SHADOW_TAG)
  return { pathDirs: steps, xpath: shadowRoot ? '' : xpath, cssSelector, shadowRoot }
}

export async function fillInVariables(path: WebPath, readValue: ResolvePathValue): Promise<PlainPath> {
  const pathDirs: PathStep[] = []
  for (const { tag, value, checked = false, attrs = [] } of path.pathDirs ?? []) {
    const step: PathStep = { tag: value || tag, value: value || tag, checked, attrs: [] }
    for (const { name, value, type = 0, checked = false } of attrs) {
      step.attrs.push({ name, value: await readValue(value), type, checked })
    }
    pathDirs.push(step)
  }
  const [url, xpath] = [await readValue(path.url), await readValue(path.xpath)]
  const [cssSelector, iframeXpath] = [await readValue(path.cssSelector), await readValue(path.iframeXpath)]
  return { ...path, pathDirs, url, xpath, cssSelector, iframeXpath }
}

export function parseRegularExpression(source: string): RegExp {
  try {
    return new RegExp(source, 's')
  } catch {
    throw new Failure(t(`正则表达式“${source}”有误`, `"${source}" is no valid regular expression`))
  }
}

function patternOf({ value, type }: Attribute): RegExp {
  if (type === REGULAR_EXPRESSION) return parseRegularExpression(value)
  const exact = escapeRegExp(value)
  const whole = type === WILDCARD ? exact.replaceAll('\\*', '.*').replaceAll('\\?', '.') : exact
  return parseRegularExpression(`^${whole}$`)
}

export const createXpathOrSelectorQuery = (xpathOrSelector: string): Query =>
  /^[/(]/.test(xpathOrSelector)
    ? { xpath: xpathOrSelector }
    : { cssParts: xpathOrSelector.split(INTO_SHADOW) }

export function createPathQuery({
  checkType,
  matchTypes,
  xpath,
  cssSelector,
  shadowRoot,
  pathDirs,
}: PlainPath): Query {
  if (checkType === 'customization') {
    return xpath && !shadowRoot ? { xpath } : { cssParts: cssSelector.split(INTO_SHADOW) }
  }
  const counts = ({ attrs }: PathStep, { name, checked }: Attribute) =>
    matchTypes?.includes('onlyPosition') ? name === 'index' && attrs.some((one) => one.checked) : checked
  const steps = pathDirs.map((step) => {
    if (!step.checked) return null
    const attrs = step.attrs.filter((attribute) => counts(step, attribute))
    return { tag: step.tag, attrs: attrs.map((one): [string, string] => [one.name, patternOf(one).source]) }
  })
  return { steps }
}

const withChecked = (step: PathStep, isChecked: (attribute: Attribute) => boolean): PathStep => ({
  ...step,
  attrs: step.attrs.map((attribute) => ({ ...attribute, checked: isChecked(attribute) })),
})

/**
 * Returns a more general path, which finds the elements of both given paths. Returns undefined if the two
 * paths consist of different HTML tags.
 */
export function createCommonPath(firstPath: PathStep[], secondPath: PathStep[]): PathStep[] | undefined {
  if (
    firstPath.length !== secondPath.length ||
    firstPath.some(({ tag }, depth) => tag !== secondPath[depth]?.tag)
  ) {
    return undefined
  }
  return firstPath.map((step, depth) => {
    const fits = (attribute: Attribute) => {
      const value = findAttribute(secondPath[depth]!, attribute.name)?.value
      return value !== undefined && patternOf(attribute).test(value)
    }
    // If the two elements have different ids, the common path can't contain the id. It then contains the
    // position among the siblings instead, if this is the same for both elements.
    const hasOtherId = step.attrs.some((one) => one.name === 'id' && one.checked && !fits(one))
    return withChecked(step, (one) => (one.checked || (hasOtherId && one.name === 'index')) && fits(one))
  })
}

/**
 * The path leads to an element in an entry of a list, and `entryStepIndex` is the index of the step that
 * leads to this entry. Returns a path that finds the same element in every entry.
 */
export function createPathToEveryListEntry(path: PathStep[], entryStepIndex: number): PathStep[] {
  return path.map((step, depth) => {
    if (depth < entryStepIndex) return step
    if (depth > entryStepIndex) return withChecked(step, ({ name }) => name === 'index')
    return withChecked(step, ({ name }) => name === 'class' && depth === path.length - 1)
  })
}

/** Changes a step of a path so that it finds an element by its CSS class, regardless of its position. */
export const createClassOnlyStep = (step: PathStep): PathStep =>
  withChecked(step, ({ name }) => name === 'class')

/**
 * Each step of a path leads to an element. Returns the path of the parent of the element to which the step
 * with the index `stepIndex` leads.
 */
export const getPathBeforeStep = (path: PlainPath, stepIndex: number): PlainPath => ({
  ...path,
  checkType: 'visualization',
  pathDirs: path.pathDirs.slice(0, stepIndex),
})

/**
 * The element of this path may be in several nested lists. Returns a path for each of these lists, from the
 * outermost to the innermost one. Each path finds all entries of the list. If the user has written the XPath
 * or CSS selector by hand, the lists are unknown, and the result is empty.
 */
export function getPathsOfSurroundingLists(path: PlainPath): PlainPath[] {
  const { pathDirs, checkType, xpath, cssSelector } = path
  const derived = createXPathAndSelector(pathDirs)
  const isByHand = derived.xpath !== xpath || derived.cssSelector !== cssSelector
  if (checkType === 'customization' && isByHand) return []
  return pathDirs.flatMap((step, depth) => {
    const isOne = step.attrs.some(({ name, checked, type }) => checked && !type && /^(id|index)$/.test(name))
    return isOne || !step.checked || step.tag === SHADOW_TAG ? [] : getPathBeforeStep(path, depth + 1)
  })
}
