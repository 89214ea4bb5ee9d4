import type { FormItem } from '@/api/console/atoms'
import { translate } from '@/foundation/i18n/i18n'
import { isPlainObject } from 'es-toolkit'
import { isGroupAction } from '../../flow/blocks'
import type { FlowNode } from '../../flow/flow-node'
import { getFormTypeParts } from '../../flow/form-type'
import { unescapeHtmlText } from '../../flow/form-value'
import { getDisplayedOptions } from '../controls/options'
import { isVisibleInForm } from '../form/param-groups'

/** The value of a parameter as a part of the sentence that describes an action in the flow. */
export interface ValueSegment {
  currentItem: FormItem
  /** The text to display: the value of the parameter or, if the parameter is empty, a default text. */
  text: string
  isEmpty: boolean
}

type Segment = string | ValueSegment

/**
 * Matches a placeholder: `@{key}`, `@{key:default}` or `@{key||other key}`. If the placeholder is in
 * parentheses, these are included.
 */
const placeholder = /(\(@\{[^{}]*\}\)|@\{[^{}]*\})/

function valueText(item: FormItem): string {
  const options = getDisplayedOptions(item)
  const textOf = (entry: unknown): string => {
    if (Array.isArray(entry)) return entry.map(textOf).join(entry.some(isPlainObject) ? '' : ', ')
    if (isPlainObject(entry)) return textOf(entry.value)
    return options.find(({ value }) => value === entry)?.label ?? String(entry ?? '')
  }
  const text = textOf(item.value)
  if (text === '""') return ''
  return text && getFormTypeParts(item).includes('DEFAULTPASSWORD') ? '••••••' : unescapeHtmlText(text)
}

function fill(written: string, items: FormItem[]): Segment[] {
  const [, keys = '', fallback = '--'] = /\{([^:}]*)(?::([^}]*))?\}/.exec(written) ?? []
  const candidates = keys.split('||').flatMap((key) => items.find((item) => item.key === key) ?? [])
  const found = keys.includes('||') ? candidates.find(isVisibleInForm) : candidates[0]
  const currentItem = found ?? candidates[0]
  if (!currentItem) return []
  const value = found ? valueText(found) : ''
  const segment = { currentItem, text: value || (fallback === 'null' ? '' : fallback), isEmpty: !value }
  return written.startsWith('(') && segment.text ? ['(', segment, ')'] : [segment]
}

/**
 * Creates the sentence that describes an action in the flow. The action definition contains this sentence
 * with placeholders, which are replaced by parameter values. Placeholders inside the values aren't replaced.
 */
export function buildAtomDescription(
  node: Pick<FlowNode, 'key' | 'alias' | 'comment' | 'inputList' | 'outputList' | 'advanced'>,
): Segment[] {
  if (isGroupAction(node.key)) return []
  const comment = translate(node.comment)
  if (!comment) return [translate(node.alias)]
  const items = [...node.inputList, ...node.outputList, ...node.advanced]
  return comment.split(placeholder).flatMap((part, index) => (index % 2 ? fill(part, items) : part || []))
}

/** Returns the sentence that describes an action as plain text, so that the user can search in it. */
export const getDescriptionText = (node: Parameters<typeof buildAtomDescription>[0]): string =>
  buildAtomDescription(node)
    .map((segment) => (typeof segment === 'string' ? segment : segment.text))
    .join('')
