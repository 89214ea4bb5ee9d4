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

export function isValuePieceList(value: unknown): value is Piece[] {
  return (
    Array.isArray(value) &&
    value.every((piece) => isPlainObject(piece) && 'type' in piece && 'value' in piece)
  )
}

/**
 * Runs Python code of a robot. The code gets copies of the robot's variables. If it changes these copies, the
 * new values are stored in the robot's variables.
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
 * Returns the current value of a parameter. A parameter is stored as a list of texts, variables and Python
 * expressions. If the list has several items, their values are joined to one text. The value of a single item
 * keeps its type, for example a number.
 */
export async function evaluateParameter(scope: Scope, storedValue: unknown): Promise<unknown> {
  if (isPlainObject(storedValue) && storedValue.rpa === 'special') {
    return evaluateParameter(scope, storedValue.value)
  }
  if (!isValuePieceList(storedValue)) return storedValue ?? ''
  const values = []
  for (const piece of storedValue) if (piece.value !== '') values.push(await valueOfPiece(scope, piece))
  return values.length === 1 ? values[0] : assertNotTooLong(values.map(asText).join(''))
}

/**
 * Reads the stored value of a variable or parameter. This is either a plain text, or a list of texts,
 * variables and Python expressions in JSON.
 */
export function parseStoredValue(storedValue: string): unknown {
  const pieces: unknown = isJSON(storedValue) && JSON.parse(storedValue)
  return isValuePieceList(pieces) && pieces.length ? pieces : storedValue
}
