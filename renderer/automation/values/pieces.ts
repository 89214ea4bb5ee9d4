import { isPlainObject } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isTag } from '../dialog-form/value-tag'
import { isValueItem } from '../flow/form-value'

export const textPiece = (value: string): ValueItem => ({ type: 'other', value })

/** Any stored value as pieces: a plain one, also a 0 or a false, is one piece of text. */
export function toPieces(value: unknown): ValueItem[] {
  if (!Array.isArray(value)) return [textPiece(String(value ?? ''))]
  const pieces = value.filter(isValueItem).map((piece) => ({ ...piece, value: String(piece.value ?? '') }))
  return pieces.length > 0 ? pieces : [textPiece('')]
}

export const textOf = (pieces: readonly ValueItem[]) => pieces.reduce((text, { value }) => text + value, '')

export const isExpression = (pieces: readonly ValueItem[]) => pieces.some(({ type }) => type === 'python')

/** One piece in which each tag is its name. */
export const joinAsExpression = (pieces: readonly ValueItem[], isPython: boolean): ValueItem[] => [
  { type: isPython ? 'python' : 'other', value: textOf(pieces) },
]

export const switchPythonMode = (pieces: readonly ValueItem[]) =>
  joinAsExpression(pieces, !isExpression(pieces))

/** The pieces as they look: tags, and between them one text at most, none of them empty. */
export function contentOf(pieces: readonly ValueItem[]): ValueItem[] {
  const content: ValueItem[] = []
  for (const piece of pieces.filter(({ value }) => value !== '')) {
    const last = content.at(-1)
    if (isTag(piece)) content.push(piece)
    else if (last && !isTag(last)) last.value += piece.value
    else content.push(textPiece(piece.value))
  }
  return content
}

/** In steps of the caret, which passes a tag in one. */
export const lengthOf = (pieces: readonly ValueItem[]) =>
  pieces.reduce((sum, piece) => sum + (isTag(piece) ? 1 : piece.value.length), 0)

export function slice(pieces: readonly ValueItem[], from: number, to: number): ValueItem[] {
  let end = 0
  return pieces.flatMap((piece) => {
    const start = end
    end += lengthOf([piece])
    if (end <= from || start >= to || from >= to) return []
    return isTag(piece) ? piece : textPiece(piece.value.slice(Math.max(from - start, 0), to - start))
  })
}

/** What is selected, in steps of the caret. */
export interface Span {
  from: number
  to: number
}

export const replaceSpan = (pieces: readonly ValueItem[], { from, to }: Span, added: readonly ValueItem[]) =>
  contentOf([...slice(pieces, 0, from), ...added, ...slice(pieces, to, Infinity)])

/** Whether a text among the pieces is something else than a number, finished or not. */
export const hasNonNumber = (pieces: readonly ValueItem[]) =>
  !isExpression(pieces) && pieces.some((piece) => !isTag(piece) && !/^-?\d*\.?\d*$/.test(piece.value))

/** How pieces stand inside a larger value. */
export const wrapPieces = (value: ValueItem[]) => ({ rpa: 'special' as const, value })

export const unwrapPieces = (wrapper: unknown) => toPieces(isPlainObject(wrapper) ? wrapper.value : wrapper)

/** The records in a stored list; none in anything else. */
export const recordsOf = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isPlainObject) : []
