import { isPlainObject, keyBy } from 'es-toolkit'
import type { Dynamic, FormItem } from '@/api/console/atoms'
import { evalParamExpression, type FormMap } from './expressions'
import { allParameters, mapLists, type ParameterLists } from './flow-node'

export const hasDynamics = (items: readonly FormItem[]) => items.some(({ dynamics }) => dynamics?.length)

const formMapOf = (lists: ParameterLists): FormMap => keyBy(allParameters(lists), ({ key }) => key)

function withProperty(record: unknown, [name, ...rest]: string[], value: unknown): unknown {
  if (name === undefined) return value
  const fields = isPlainObject(record) ? record : {}
  return { ...fields, [name]: withProperty(fields[name], rest, value) }
}

/** Evaluates the expressions of all parameters in turn; each sees what the ones before it have set. */
export function applyDynamics<Lists extends ParameterLists>(lists: Lists): Lists {
  const dynamics = allParameters(lists).flatMap((item) => item.dynamics ?? [])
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
    // Without a value, as of a faulty expression, the parameter stays in the form.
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
  return { ...lists, ...mapLists((list) => lists[list].map((item) => changed.get(item) ?? item)) }
}

/** Results are on offer only while all their expressions yield something true, whichever property they set. */
export function withConditions(lists: ParameterLists): FormItem[] {
  const formMap = formMapOf(lists)
  const holds = ({ expression }: Dynamic) => !expression || Boolean(evalParamExpression(expression, formMap))
  return lists.outputList.map((output) => ({ ...output, show: (output.dynamics ?? []).every(holds) }))
}
