import { isPlainObject, keyBy } from 'es-toolkit'
import type { Dynamic, FormItem } from '@/api/console/atoms'
import { evalParamExpression, type FormMap } from './expressions'
import { getAllParameters, mapParameterLists, type ParameterLists } from './flow-node'

export const hasExpressions = (parameters: readonly FormItem[]) =>
  parameters.some(({ dynamics }) => dynamics?.length)

const formMapOf = (lists: ParameterLists): FormMap => keyBy(getAllParameters(lists), ({ key }) => key)

function withProperty(record: unknown, [name, ...rest]: string[], value: unknown): unknown {
  if (name === undefined) return value
  const fields = isPlainObject(record) ? record : {}
  return { ...fields, [name]: withProperty(fields[name], rest, value) }
}

/**
 * Some parameters have expressions (`dynamics`), which compute, for example, whether the parameter is shown.
 * Evaluates these expressions one after another, and returns the parameters with the new properties.
 */
export function evaluateParameterExpressions<Lists extends ParameterLists>(lists: Lists): Lists {
  const dynamics = getAllParameters(lists).flatMap((item) => item.dynamics ?? [])
  if (dynamics.length === 0) return lists

  const formMap = formMapOf(lists)
  const changed = new Map<FormItem, FormItem>()
  const originals = { ...formMap }
  for (const { key: target, expression } of dynamics) {
    const [key = '', ...path] = target.replace('$this.', '').split('.')
    const original = Object.hasOwn(originals, key) ? originals[key] : undefined
    if (!original || !expression) continue
    const value = evalParamExpression(expression, formMap)
    const [name = key] = path
    // The value is `undefined` if the expression has failed. Don't convert this to `false`, because the
    // parameter would be hidden.
    const isVisibility = name === 'show' && value !== undefined
    const fields = withProperty(
      formMap[key],
      path.length > 0 ? path : [key],
      isVisibility ? Boolean(value) : value,
    )
    const item = Object.assign({ key }, fields)
    formMap[key] = item
    changed.set(original, item)
  }
  return { ...lists, ...mapParameterLists((list) => lists[list].map((item) => changed.get(item) ?? item)) }
}

/**
 * Returns the outputs of an action, and sets `show` for each output: true if all its conditions (`dynamics`)
 * are true. The user can choose only these outputs as variables.
 */
export function getOutputsWithVisibility(lists: ParameterLists): FormItem[] {
  const formMap = formMapOf(lists)
  const holds = ({ expression }: Dynamic) => !expression || Boolean(evalParamExpression(expression, formMap))
  return lists.outputList.map((output) => ({ ...output, show: (output.dynamics ?? []).every(holds) }))
}
