import { difference, intersection, isPlainObject, uniq } from 'es-toolkit'
import { blockEndKeys, blockStartToEnd } from './blocks'

export interface DraftAtom {
  key: string
  alias?: string
}

type DraftError = 'notJson' | 'empty' | 'tooMany' | 'shape'

type DraftParseResult =
  | { ok: true; atoms: DraftAtom[] }
  /** `detail` describes the problem in the log. The user sees a message that depends on `errorKey`. */
  | { ok: false; errorKey: DraftError; detail: string }

const MAX_DRAFT_ATOMS = 50

const refusal = (errorKey: DraftError, detail: string): DraftParseResult => ({ ok: false, errorKey, detail })

/**
 * Finds the JSON text in the answer of a language model. Models often add other text before and after the
 * JSON, even if the question forbids this.
 */
function jsonTextIn(answer: string): string {
  const text = (/```(?:json)?([\s\S]*?)```/i.exec(answer)?.[1] ?? answer).trim()
  const [start, end] = [text.indexOf('['), text.lastIndexOf(']')]
  return /^[[{]/.test(text) || start < 0 || end < start ? text : text.slice(start, end + 1)
}

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

const isDraftAtom = (entry: unknown): entry is DraftAtom =>
  isPlainObject(entry) && isFilled(entry.key) && (entry.alias === undefined || isFilled(entry.alias))

function atomsIn(value: unknown): DraftParseResult {
  const list: unknown = isPlainObject(value) ? value.atoms : value
  if (!Array.isArray(list)) return refusal('shape', 'payload is not an array of atoms')
  if (list.length === 0) return refusal('empty', 'atom list is empty')
  if (list.length > MAX_DRAFT_ATOMS) {
    return refusal('tooMany', `atom list length ${list.length} exceeds ${MAX_DRAFT_ATOMS}`)
  }
  if (!list.every(isDraftAtom)) return refusal('shape', 'some atom entries are malformed')
  const atoms = list.map(({ key, alias }) => ({ key: key.trim(), ...(alias && { alias: alias.trim() }) }))
  return { ok: true, atoms }
}

/**
 * Reads the actions that a language model has proposed for a flow. `payload` is the answer of the model, or
 * data that another window has already parsed.
 */
export function parseAiDraft(payload: unknown): DraftParseResult {
  if (typeof payload !== 'string') return atomsIn(payload)
  const text = jsonTextIn(payload)
  try {
    return atomsIn(JSON.parse(text))
  } catch {
    return refusal('notJson', `JSON.parse failed: ${text.slice(0, 120)}`)
  }
}

/**
 * Returns the keys of all actions that start or end a block, such as If. A language model must not propose
 * these actions: the user can reject each proposed action separately, so a block could lose its start or end.
 */
export const getDraftForbiddenKeys = () => [...blockEndKeys, ...Object.keys(blockStartToEnd)]

export function checkDraftKeys(atoms: readonly DraftAtom[], allowedKeys: string[], forbidden: string[]) {
  const keys = uniq(atoms.map(({ key }) => key))
  const unknownKeys = difference(keys, allowedKeys)
  const forbiddenKeys = intersection(difference(keys, unknownKeys), forbidden)
  return { ok: unknownKeys.length + forbiddenKeys.length === 0, unknownKeys, forbiddenKeys }
}
