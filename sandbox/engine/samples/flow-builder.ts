import { isPlainObject } from 'es-toolkit'
import { stringifyTranslated } from '../base/language'
import { newId } from '../base/new-id'
import type { Field } from '../console/design/atom-catalogue'
import type { Piece, SavedField, SavedNode } from '../state/saved-flow'
import { catalogue } from './atoms/catalogue'

const piece =
  (type: string) =>
  (value: string): Piece => ({ type, value })
export const variable = piece('var')
export const parameter = piece('p_var')
export const python = piece('python')
export const globalVariable = (name: string): Piece => ({ type: 'g_var', value: `gv['${name}']` })

const EXCEPTION_KEYS = ['__skip_err__', '__retry_time__', '__retry_interval__']

/**
 * Converts a parameter's value to the format in which the editor saves it. `value` can be a text, a number, a
 * variable or a list of these.
 */
export function pieces(value: unknown, typeForPlainText = 'other'): Piece[] {
  return [value]
    .flat()
    .map((part) =>
      isPlainObject(part)
        ? { type: part.type, value: part.value, ...part }
        : piece(typeForPlainText)(String(part)),
    )
}

/**
 * Returns the inputs for an action that calls a sub-flow or a Python module. The keys of `values` are the
 * names of the parameters of this sub-flow or module.
 */
export function inputs(values: Record<string, unknown>) {
  return Object.entries(values).map(([varName, value]) => ({
    varName,
    varValue: { rpa: 'special', value: pieces(value) },
  }))
}

function toSavedField(
  { key, formType: { type }, default: defaultValue }: Field,
  values: Record<string, unknown>,
): SavedField {
  if (type === 'RESULT') return { key, value: pieces(values[key] ?? `${key}_1`, 'var') }
  const value = values[key] ?? JSON.parse(stringifyTranslated('zh-CN', defaultValue))
  return { key, value: /INPUT|^PICK$/.test(type) ? pieces(value) : value }
}

/**
 * Creates an action of a flow, in the format in which the editor saves it. `values` contains the parameters
 * of the action, the names of the variables for its results, and its advanced settings.
 */
export function node(
  key: string,
  values: Record<string, unknown> = {},
  details: Partial<SavedNode> = {},
): SavedNode {
  const atom = catalogue.atoms.get(key)
  if (!atom) throw new Error(`The catalogue has no atom ${key}.`)
  const common = catalogue.commonFields.filter(
    (field) => field.key !== '__res_print__' || atom.outputList.length,
  )
  const fields = [...atom.inputList, ...atom.outputList, ...common]
  const unknown = Object.keys(values).find((name) => !fields.some((field) => field.key === name))
  if (unknown) throw new Error(`${key} has no field ${unknown}.`)

  const save = (list: Field[]) => list.map((field) => toSavedField(field, values))
  const isException = (field: Field) => EXCEPTION_KEYS.includes(field.key)
  return {
    key,
    version: atom.version,
    id: `${key.startsWith('Code.Group') ? 'group_' : ''}bh${newId()}`,
    alias: atom.title['zh-CN'],
    inputList: save(atom.inputList.filter(({ level }) => !level)),
    outputList: save(atom.outputList),
    advanced: save([
      ...atom.inputList.filter(({ level }) => level),
      ...common.filter((field) => !isException(field)),
    ]),
    exception: save(common.filter(isException)),
    ...details,
  }
}

export const print = (...message: unknown[]): SavedNode => node('Common.print', { message })
