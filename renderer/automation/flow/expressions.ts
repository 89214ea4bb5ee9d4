import { memoize, pick } from 'es-toolkit'
import type { FormItem } from '@/api/console/atoms'
import type { Evaluate } from './expression-sandbox'

export type FormMap = Record<string, FormItem>

const MAX_REMEMBERED = 2000
const TEXTS_AND_COMMENTS = /'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"|\/\/.*|\/\*[^]*?\*\//g

let loading: Promise<void> | undefined
let evaluate: Evaluate | undefined

/** Most nodes of a flow ask the same few questions, and an endless expression is only waited for once. */
const remembered = new Map<string, unknown>()

/** The interpreter is large, so it comes only when an atom needs it. */
export function loadExpressions(): Promise<void> {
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

/** The parameters that an expression names; `undefined` is among them where it takes `$this` as a whole. */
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

/** Runs the body of a function that sees nothing but `$this`. One that fails or never ends has no value. */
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
