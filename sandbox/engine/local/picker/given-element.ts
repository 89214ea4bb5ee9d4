import { isJSON, isPlainObject } from 'es-toolkit'
import type { BatchColumn, BatchDefinition } from '../../../../common/batch-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { isValuePieceList, parseStoredValue } from '../runs/interpreter/evaluate'
import type { ResolvePathValue } from './web-path'

/**
 * The description of an element that the user has selected on the screen. The sandbox receives it in a
 * request of the client, or reads it from the stored robot.
 */
export interface GivenElement {
  type?: string
  path: BatchDefinition & BatchColumn & { batchType?: string; columnIndex?: number }
}

export function parseElementDescription(text: string): GivenElement {
  const data: unknown = isJSON(text) && JSON.parse(text)
  if (!isPlainObject(data)) return { path: {} }
  return { type: data.type, path: isPlainObject(data.path) ? data.path : {} }
}

/**
 * The stored path of an element can contain global variables. Returns a function that replaces them by their
 * values, which the client has sent with the request.
 */
export function createGlobalVariableResolver(request: Arguments): ResolvePathValue {
  const extra = request.record('ext_data')
  const globals = extra.value('global') ? extra.records('global') : []
  function globalText(reference: string): string {
    const name = /^gv\['(.*)'\]$/.exec(reference)?.[1] ?? reference
    const stored = globals.find((one) => one.optionalText('varName') === name)?.optionalText('varValue')
    const value = stored === undefined ? undefined : parseStoredValue(stored)
    if (typeof value === 'string') return value
    if (isValuePieceList(value) && value.every(({ type }) => type === 'other' || type === 'str')) {
      return value.map((piece) => piece.value).join('')
    }
    throw new Failure(t(`变量“${name}”在运行前没有值`, `The variable "${name}" has no value before a run`))
  }
  return (value) =>
    typeof value === 'object' && value
      ? value.value
          .map((piece) => (piece.type.endsWith('var') ? globalText(`${piece.value}`) : piece.value))
          .join('')
      : String(value ?? '')
}
