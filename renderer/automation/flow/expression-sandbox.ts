import variant from '@jitl/quickjs-singlefile-browser-release-sync'
import { newQuickJSWASMModuleFromVariant } from 'quickjs-emscripten-core'

/**
 * The maximum number of rounds for one expression. A round is about 10,000 steps of the interpreter. The
 * limit doesn't depend on time, so that a slow computer doesn't interrupt valid expressions.
 */
const MAX_ROUNDS = 100
const MEMORY_LIMIT = 16 * 1024 * 1024
const STACK_LIMIT = 128 * 1024

// Expressions can only use `$this`, an object with all parameters. For any other name, `scope` throws an
// error.
const EVALUATOR = `(expression, formMap) => {
  const scope = new Proxy({}, {
    has: (_, name) => name !== 'undefined',
    get(_, name) {
      if (typeof name === 'string') throw new Error('Invalid expression - ' + name + '! You can not do that!')
    },
  })
  const run = Function('scope', 'with (scope) return function ($this) { "use strict"; ' + expression + '\\n}')
  return JSON.stringify({ value: run(scope)(JSON.parse(formMap)) })
}`

export type Evaluate = (expression: string, formMapJson: string) => unknown

/**
 * Creates a separate JavaScript interpreter for the expressions in action definitions. An expression can't
 * access the page, because only JSON text is passed to the interpreter and back.
 */
export async function createExpressionSandbox(): Promise<Evaluate> {
  let rounds = 0
  const runtime = (await newQuickJSWASMModuleFromVariant(variant)).newRuntime({
    memoryLimitBytes: MEMORY_LIMIT,
    maxStackSizeBytes: STACK_LIMIT,
    interruptHandler: () => ++rounds > MAX_ROUNDS,
  })
  const context = runtime.newContext()
  const evaluator = context.unwrapResult(context.evalCode(EVALUATOR))

  return (expression, formMapJson) => {
    rounds = 0
    const texts = [context.newString(expression), context.newString(formMapJson)]
    try {
      const answer = context.unwrapResult(context.callFunction(evaluator, context.undefined, texts))
      const { value }: { value?: unknown } = JSON.parse(answer.consume((text) => context.getString(text)))
      return value
    } finally {
      texts.forEach((text) => text.dispose())
    }
  }
}
