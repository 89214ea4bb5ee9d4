import { memoize, pick } from 'es-toolkit'
import type { FormItem } from '@/api/console/atoms'
import type { Evaluate } from './expression-sandbox'

export type FormMap = Record<string, FormItem>

const MAX_REMEMBERED = 2000
const TEXTS_AND_COMMENTS = /'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"|\/\/.*|\/\*[^]*?\*\//g

let loading: Promise<void> | undefined
let evaluate: Evaluate | undefined

/**
 * Caches the results of expressions. Most nodes of a flow evaluate the same expressions with the same values.
 * The cache also prevents that an endless expression is started again and again.
 */
const remembered = new Map<string, unknown>()

/**
 * Loads the interpreter for expressions. This is a large file, so it is loaded only when an atom needs it.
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
 * Returns the keys of all parameters that an expression reads. If the expression uses `$this` as a whole, the
 * list contains `undefined`.
 */
const keysRead = memoize((expression: string) => {
  const uses = expression.replace(TEXTS_AND_COMMENTS, '').matchAll(/\$this(?:\.([\w$]+))?/g)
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
 * Evaluates an expression: the body of a JavaScript function that can only access `$this`. Returns
 * `undefined` if the expression fails or doesn't end.
 */
export function evalParamExpression(expression: string, formMap: FormMap): unknown {
  if (!evaluate) throw new Error('loadExpressions() has to be awaited first')
  const formMapJson = JSON.stringify(partRead(expression, formMap))
  const question = `${expression}\n${formMapJson}`
  if (!remembered.has(question)) {
    if (remembered.size >= MAX_REMEMBERED) remembered.clear()
    remembered.set(question, evaluateOrReport(expression.trim(), formMapJson))
  }
  return remembered.get(question)
}
