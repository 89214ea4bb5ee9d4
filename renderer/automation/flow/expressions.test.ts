import { beforeAll, expect, test, vi } from 'vitest'
import { evaluateParameterExpressions } from './dynamics'
import { evalParamExpression, loadExpressionInterpreter } from './expressions'

beforeAll(loadExpressionInterpreter)

const formMap = { mode: { key: 'mode', value: 'text' } }

test.each([
  ["return $this.mode.value == 'text' // $this.other", true],
  ["return ['a', 'text'].includes($this['mode'].value)", true],
  ['const { mode } = $this; return mode.value.length', 4],
  ['return `//${$this.mode.value}`', '//text'],
  ["return (() => {}).constructor('return typeof process + typeof fetch')()", 'undefinedundefined'],
])('evalParamExpression evaluates the code %s to %j', (expression, value) => {
  expect(evalParamExpression(expression, formMap)).toBe(value)
})

test.each([
  ['return $this.missing.value', 'value'],
  ['return window', 'Invalid expression - window! You can not do that!'],
  ['return (', ''],
  ['while (true) {}', 'interrupted'],
  ['for (;;) try { for (;;); } catch {}', 'interrupted'],
  ['const f = () => f() + 1; return f()', 'stack'],
  ["let text = 'x'; for (;;) text = [text, text].join()", ''],
])('evalParamExpression returns undefined if the code %s fails or never ends', (expression, reason) => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(evalParamExpression(expression, formMap)).toBeUndefined()
  expect(String(report.mock.lastCall)).toMatch(new RegExp(`^Expression execution error:.*${reason}`))
  expect(evalParamExpression(`return ${expression.length}`, formMap)).toBe(expression.length)
  report.mockRestore()
})

test('evaluateParameterExpressions can use the result of one expression in the next expression', () => {
  const rule = (key: string, expression: string) => ({
    key: `$this.${key}`,
    expression: `return ${expression}`,
  })
  const inputList = [
    formMap.mode,
    {
      key: 'a',
      dynamics: [rule('a.show', "$this.mode.value == 'text'"), rule('a.formType.params.use', "'CV'")],
    },
  ]
  const outputList = [{ key: 'b', dynamics: [rule('b.show', '!$this.a.show')] }]
  const lists = { inputList, outputList, advanced: [], exception: [] }
  const before = structuredClone(lists)
  expect(evaluateParameterExpressions(lists)).toMatchObject({
    inputList: [formMap.mode, { show: true, formType: { params: { use: 'CV' } } }],
    outputList: [{ show: false }],
  })
  expect(lists).toEqual(before)
})

test('if the expression for the visibility of a parameter fails, the parameter is no longer hidden', () => {
  const report = vi.spyOn(console, 'error').mockReturnValue()
  const dynamics = [{ key: '$this.a.show', expression: 'return $this.missing.value' }]
  const lists = {
    inputList: [{ key: 'a', show: false, dynamics }],
    outputList: [],
    advanced: [],
    exception: [],
  }
  expect(evaluateParameterExpressions(lists).inputList[0]?.show).toBeUndefined()
  report.mockRestore()
})
