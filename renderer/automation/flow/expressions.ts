import { memoize, pick } from 'es-toolkit'
import type { FormItem } from '@/api/console/atoms'
import type { Evaluate } from './expression-sandbox'

export type FormMap = Record<string, FormItem>

const MAX_REMEMBERED = 2000

let loading: Promise<void> | undefined
let evaluate: Evaluate | undefined

/**
 * Caches the results of expressions, because most actions of a flow evaluate the same expressions with the
 * same values. An expression that never ends isn't started a second time, either.
 */
const remembered = new Map<string, unknown>()

/**
 * Loads the interpreter for the expressions in action definitions. This is a large file, so it is loaded only
 * when an action with such expressions is used.
 */
export function loadExpressionInterpreter(): Promise<void> {
  loading ??= import('./expression-sandbox')
    .then(async ({ createExpressionSandbox }) => {
      evaluate = await createExpressionSandbox()
    })
    .catch((error: unknown) => {
      loading = undefined
      throw error
    })
  return loading
}

/**
 * Returns the keys of all parameters that an expression reads, such as `url` in `$this.url.value`. If the
 * expression uses `$this` as a whole, the list contains `undefined`. Also includes keys that only occur in
 * strings and comments, because additional parameters don't change the result.
 */
const keysRead = memoize((expression: string) => {
  const uses = expression.matchAll(/\$this(?:\.([\w$]+))?/g)
  return Array.from(uses, ([, key]) => key)
})

function partRead(expression: string, formMap: FormMap): FormMap {
  const keys = keysRead(expression)
  return keys.every((key) => key !== undefined) ? pick(formMap, keys) : formMap
}

function evaluateOrReport(expression: string, formMapJson: string): unknown {
  try {
    return evaluate?.(expression, formMapJson)
  } catch (error) {
    console.error('Expression execution error:', error)
    return undefined
  }
}

/**
 * Evaluates an expression: the body of a JavaScript function, which can only access the parameters in
 * `formMap`, under the name `$this`. Returns `undefined` if the expression fails or doesn't end.
 */
export function evalParamExpression(expression: string, formMap: FormMap): unknown {
  if (!evaluate) throw new Error('loadExpressionInterpreter() has to be awaited first')
  const formMapJson = JSON.stringify(partRead(expression, formMap))
  const question = `${expression}\n${formMapJson}`
  if (!remembered.has(question)) {
    if (remembered.size >= MAX_REMEMBERED) remembered.clear()
    remembered.set(question, evaluateOrReport(expression.trim(), formMapJson))
  }
  return remembered.get(question)
}
