import { isPlainObject } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isTag } from '../dialog-form/value-tag'
import { isValueItem } from '../flow/form-value'

export const createTextItem = (value: string): ValueItem => ({ type: 'other', value })

/**
 * Converts any stored value to a list of `ValueItem`s. A plain value, including 0 and false, becomes a single
 * text.
 */
export function toValueItems(value: unknown): ValueItem[] {
  if (!Array.isArray(value)) return [createTextItem(String(value ?? ''))]
  const pieces = value.filter(isValueItem).map((piece) => ({ ...piece, value: String(piece.value ?? '') }))
  return pieces.length > 0 ? pieces : [createTextItem('')]
}

export const joinTexts = (pieces: readonly ValueItem[]) =>
  pieces.reduce((text, { value }) => text + value, '')

export const isPythonExpression = (pieces: readonly ValueItem[]) =>
  pieces.some(({ type }) => type === 'python')

/** Joins a list of `ValueItem`s to a single one. Variables and elements are replaced by their names. */
export const joinAsExpression = (pieces: readonly ValueItem[], isPython: boolean): ValueItem[] => [
  { type: isPython ? 'python' : 'other', value: joinTexts(pieces) },
]

export const switchPythonMode = (pieces: readonly ValueItem[]) =>
  joinAsExpression(pieces, !isPythonExpression(pieces))

/**
 * Converts a list of `ValueItem`s to what an editor displays: empty texts are removed, and adjacent texts are
 * joined.
 */
export function toEditorContent(pieces: readonly ValueItem[]): ValueItem[] {
  const content: ValueItem[] = []
  for (const piece of pieces.filter(({ value }) => value !== '')) {
    const last = content.at(-1)
    if (isTag(piece)) content.push(piece)
    else if (last && !isTag(last)) last.value += piece.value
    else content.push(createTextItem(piece.value))
  }
  return content
}

/**
 * Returns the length of the content in caret positions. A variable or element counts as one, a text as its
 * number of characters.
 */
export const countCaretPositions = (pieces: readonly ValueItem[]) =>
  pieces.reduce((sum, piece) => sum + (isTag(piece) ? 1 : piece.value.length), 0)

export function sliceContent(pieces: readonly ValueItem[], from: number, to: number): ValueItem[] {
  let end = 0
  return pieces.flatMap((piece) => {
    const start = end
    end += countCaretPositions([piece])
    if (end <= from || start >= to || from >= to) return []
    return isTag(piece) ? piece : createTextItem(piece.value.slice(Math.max(from - start, 0), to - start))
  })
}

/** A selected range, in caret positions (see `countCaretPositions`). */
export interface CaretRange {
  from: number
  to: number
}

export const replaceContentRange = (
  pieces: readonly ValueItem[],
  { from, to }: CaretRange,
  added: readonly ValueItem[],
) => toEditorContent([...sliceContent(pieces, 0, from), ...added, ...sliceContent(pieces, to, Infinity)])

/**
 * Whether the value contains a text that isn't a number. Incomplete numbers, such as "-" or "1.", are
 * allowed.
 */
export const containsNonNumber = (pieces: readonly ValueItem[]) =>
  !isPythonExpression(pieces) && pieces.some((piece) => !isTag(piece) && !/^-?\d*\.?\d*$/.test(piece.value))

/** Puts a list of `ValueItem`s into the wrapper that is used inside tables and dialog designs. */
export const wrapValueItems = (value: ValueItem[]) => ({ rpa: 'special' as const, value })

export const unwrapValueItems = (wrapper: unknown) =>
  toValueItems(isPlainObject(wrapper) ? wrapper.value : wrapper)

/** Returns all objects in a stored list. Returns an empty list if the value isn't a list. */
export const getObjects = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isPlainObject) : []
