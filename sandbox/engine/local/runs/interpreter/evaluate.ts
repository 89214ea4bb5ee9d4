import { isJSON, isPlainObject } from 'es-toolkit'
import type { Piece } from '../../../state/saved-flow'
import type { Host, Place } from './host'
import { asText, assertNotTooLong } from './values'
import type { Variables } from './variables'

export interface Scope {
  host: Host
  variables: Variables
  place: Place
}

export function isPieceList(value: unknown): value is Piece[] {
  return (
    Array.isArray(value) &&
    value.every((piece) => isPlainObject(piece) && 'type' in piece && 'value' in piece)
  )
}

/**
 * Runs Python code. The code gets copies of the variables that it mentions. If the code changes them, the new
 * values are stored in the variables of the flow.
 */
export async function runPython(
  { host, variables: { locals, globals }, place }: Scope,
  task: { expression: string } | { module: string; args: object; source?: string; function?: string },
) {
  const isNamed = (name: string) => 'module' in task || task.expression.includes(name)
  const named = 'module' in task ? [] : [...locals].filter(([name]) => isNamed(name))
  const given = { variables: Object.fromEntries(named), gv: isNamed('gv') ? Object.fromEntries(globals) : {} }
  const outcome = await host.python.run({ ...task, ...given }, (line) => {
    host.report({ log_type: 'code', status: 'print', log_level: 'info', msg_str: line, ...place })
    return host.pauseIfNeeded()
  })
  for (const [name, value] of Object.entries(outcome.variables)) locals.set(name, value)
  for (const [name, value] of Object.entries(outcome.gv)) globals.set(name, value)
  return outcome
}

async function valueOfPiece(scope: Scope, { type, value, data }: Piece): Promise<unknown> {
  if (type === 'python') return (await runPython(scope, { expression: value })).value
  if (type === 'element') return { elementId: data, name: value }
  return type.endsWith('var') ? scope.variables.read(value, type === 'g_var') : value
}

/**
 * Returns the value of a parameter. A parameter is stored as a list of pieces, such as texts, variables and
 * Python expressions. The value of a single piece keeps its type, but several pieces are joined to a text. If
 * `stored` is not a list of pieces, it is returned unchanged.
 */
export async function evaluateParameter(scope: Scope, stored: unknown): Promise<unknown> {
  if (isPlainObject(stored) && stored.rpa === 'special') return evaluateParameter(scope, stored.value)
  if (!isPieceList(stored)) return stored ?? ''
  const values = []
  for (const piece of stored) if (piece.value !== '') values.push(await valueOfPiece(scope, piece))
  return values.length === 1 ? values[0] : assertNotTooLong(values.map(asText).join(''))
}

/**
 * Reads the stored value of a variable or parameter. This is either a list of pieces, stored as JSON, or a
 * plain text.
 */
export function parseStoredValue(varValue: string): unknown {
  const pieces: unknown = isJSON(varValue) && JSON.parse(varValue)
  return isPieceList(pieces) && pieces.length ? pieces : varValue
}
