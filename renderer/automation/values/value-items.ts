import { isPlainObject } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isTag } from '../dialog-form/value-tag'
import { isValueItem } from '../flow/form-value'

export const createTextItem = (value: string): ValueItem => ({ type: 'other', value })

/** Converts any stored value to a list of `ValueItem`s. A plain value, such as 0 or false, becomes a text. */
export function toValueItems(value: unknown): ValueItem[] {
  if (!Array.isArray(value)) return [createTextItem(String(value ?? ''))]
  const pieces = value.filter(isValueItem).map((piece) => ({ ...piece, value: String(piece.value ?? '') }))
  return pieces.length > 0 ? pieces : [createTextItem('')]
}

export const joinTexts = (pieces: readonly ValueItem[]): string =>
  pieces.reduce((text, { value }) => text + value, '')

export const isPythonExpression = (pieces: readonly ValueItem[]): boolean =>
  pieces.some(({ type }) => type === 'python')

/**
 * Joins a list of `ValueItem`s to a single one, which contains a Python expression or plain text. Variables
 * and elements are replaced by their names.
 */
export const joinAsExpression = (pieces: readonly ValueItem[], isPython: boolean): ValueItem[] => [
  { type: isPython ? 'python' : 'other', value: joinTexts(pieces) },
]

export const switchPythonMode = (pieces: readonly ValueItem[]) =>
  joinAsExpression(pieces, !isPythonExpression(pieces))

/**
 * Converts a list of `ValueItem`s to the form in which a text field displays them: empty texts are removed,
 * and adjacent texts are joined.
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
 * Returns how many positions the caret can move within the content. A variable or element counts as one
 * position, a text as its number of characters.
 */
export const countCaretPositions = (pieces: readonly ValueItem[]): number =>
  pieces.reduce((sum, piece) => sum + (isTag(piece) ? 1 : piece.value.length), 0)

/** Returns the content between two caret positions (see `countCaretPositions`). */
export function sliceContent(
  pieces: readonly ValueItem[],
  fromPosition: number,
  toPosition: number,
): ValueItem[] {
  let end = 0
  return pieces.flatMap((piece) => {
    const start = end
    end += countCaretPositions([piece])
    if (end <= fromPosition || start >= toPosition || fromPosition >= toPosition) return []
    return isTag(piece)
      ? piece
      : createTextItem(piece.value.slice(Math.max(fromPosition - start, 0), toPosition - start))
  })
}

/** The selected part of a text, in caret positions (see `countCaretPositions`). */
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
export const containsNonNumber = (pieces: readonly ValueItem[]): boolean =>
  !isPythonExpression(pieces) && pieces.some((piece) => !isTag(piece) && !/^-?\d*\.?\d*$/.test(piece.value))

/** Converts a list of `ValueItem`s to the object that is stored in tables and in designs of dialogs. */
export const wrapValueItems = (value: ValueItem[]): { rpa: 'special'; value: ValueItem[] } => ({
  rpa: 'special' as const,
  value,
})

export const unwrapValueItems = (wrapper: unknown): ValueItem[] =>
  toValueItems(isPlainObject(wrapper) ? wrapper.value : wrapper)

/** Returns all objects in a list. Returns an empty list if the value isn't a list. */
export const getObjects = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isPlainObject) : []
