/*
 * Runs complete robots in a test engine and checks what they print. Small helpers build the
 * actions of a flow, `newRobot` stores them, and `getOutput` runs the robot and reduces the run to
 * one text. In this text, an error appears as "!", the line of the failed action and the message.
 * The tests share one engine and one temporary folder, but create their own robots.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import {
  globalVariable,
  inputs,
  node,
  parameter,
  print,
  python,
  variable,
} from '../../../samples/flow-builder'
import type { SavedNode } from '../../../state/saved-flow'
import { startTestEngine } from '../../../test-engine'
import { startRun, storeRobot } from '../../../test-robots'

const engine = await startTestEngine()
/**
 * The file actions write below this folder. The last test also uses it as a PATH in which no
 * Python can be found.
 */
const folder = mkdtempSync(join(tmpdir(), 'quorvix-files-'))
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * Gives each robot in the shared engine a different name.
 */
let robotCount = 0
const newRobot = (flow?: SavedNode[]) => storeRobot(engine, `robot ${++robotCount}`, flow)

/**
 * Runs a robot and returns the texts that it has printed. If the run has failed, the line and the message of
 * the error are added to these texts.
 */
async function getOutput(robotId: string, request?: object): Promise<string> {
  const run = await startRun(engine, robotId, request)
  const { data } = await run.end()
  // The error is in the message before the final one, so it is the second to last frame.
  const error = run.frames.at(-2)?.data
  // The line stays empty if the error belongs to no action, for example "! message".
  const failure = data.status === 'task_error' ? [`!${error?.line ?? ''} ${error?.msg_str}`] : []
  return [...run.printed(), ...failure].join(' ')
}
const getOutputOfFlow = async (flow: SavedNode[], request?: object) =>
  getOutput((await newRobot(flow)).robotId, request)

const [i, x] = [variable('i'), variable('x')]
const setVariable = (name: unknown, value: unknown, value_type = 'Any') =>
  node('Data.set_variable', { variable: name, value, value_type })
const conditional = (args1: unknown, condition: string, args2: unknown = '', key = 'Code.If') =>
  node(key, { args1, condition, args2 })
/**
 * The index is stored in `i` even in nested loops, so an inner loop overwrites the index of the
 * outer one.
 */
const countingLoop = (start: unknown, end: unknown, step = 1) =>
  node('Code.ForStep', { start, end, step, index: 'i' })
/**
 * The result goes to `x`, unless `more` names another variable as `number`.
 */
const calculate = (left: unknown, operator: string, right: unknown, more = {}) =>
  node('Data.calculate', { left, operator, right, number: 'x', ...more })
const raise = (message: string, more = {}) => node('Common.raise', { message, ...more })
const disable = (line: SavedNode) => ({ ...line, disabled: true })
const [ELSE, END_IF, END_LOOP, BREAK, CONTINUE, TRY, FINALLY, END_TRY] = [
  node('Code.Else'),
  node('Code.IfEnd'),
  node('Code.ForEnd'),
  node('Code.Break'),
  node('Code.Continue'),
  node('Code.Try'),
  node('Code.Finally'),
  node('Code.TryEnd'),
]
/**
 * Stores the message of the caught error in `x`, so that a flow can print it.
 */
const CATCH = node('Code.Catch', { error: 'x' })

// Each row has a description, the expected output and the flow. In the growing list, the loop
// visits only the two original items: it appends "a1" and "b2" but doesn't visit them. Rounding
// moves halves away from zero, so 1.005 becomes 1.01 and -2.5 becomes -3. A Break inside Try still
// executes Finally, which prints 1 before the loop ends. The text that looks like Python code must
// arrive as data, so its length is 24. 2 ** 64 must keep all its digits, which a JavaScript number
// would print as 18446744073709552000.
test.each<[string, string | RegExp, SavedNode[]]>([
  [
    'If, Else If and Else',
    'one few many',
    [
      countingLoop(1, 3),
      conditional(i, '==', 1),
      print('one'),
      conditional(i, '<', 3, 'Code.ElseIf'),
      print('few'),
      ELSE,
      print('many'),
      END_IF,
      END_LOOP,
    ],
  ],
  [
    'loops with negative steps, with fractions and without repetitions',
    '3 1 0.1 0.2 0.3',
    [
      countingLoop(3, 1, -2),
      print(i),
      END_LOOP,
      countingLoop(0.1, 0.3, 0.1),
      print(i),
      END_LOOP,
      countingLoop(2, 1),
      print('never'),
      END_LOOP,
    ],
  ],
  ['a loop with the step 0', /^!1 .*不能是 0/, [countingLoop(1, 2, 0), END_LOOP]],
  [
    'Break and Continue in an inner loop',
    '1 3 | 1 3 |',
    [
      countingLoop(1, 2),
      countingLoop(1, 9),
      conditional(i, '==', 2),
      CONTINUE,
      END_IF,
      node('Code.Group'),
      conditional(i, '>', 3),
      BREAK,
      END_IF,
      node('Code.GroupEnd'),
      print(i),
      END_LOOP,
      print('|'),
      END_LOOP,
    ],
  ],
  [
    'a While loop',
    '27',
    [setVariable('x', 1), conditional(x, '<', 20, 'Code.While'), calculate(x, '*', 3), END_LOOP, print(x)],
  ],
  [
    'a loop over a list that grows during the loop',
    '["a","b","a1","b2"]',
    [
      setVariable('x', '["a", "b"]', 'List'),
      node('Code.ForList', { list: x, item: 'i', position: 'n' }),
      node('Data.append_item', { list: x, item: [i, variable('n')] }),
      END_LOOP,
      print(x),
    ],
  ],
  [
    'a copy of a list that changes later',
    '[[]][]',
    [
      setVariable('x', '[]', 'List'),
      setVariable('y', x),
      node('Data.append_item', { list: x, item: x }),
      print(x, variable('y')),
    ],
  ],
  [
    'a loop over a dictionary',
    'a1 b2',
    [node('Code.ForDict', { dictionary: '{"a": 1, "b": 2}', key: 'i', value: 'x' }), print(i, x), END_LOOP],
  ],
  ['an action that fails', 'a !2 “报告错误”出错：boom', [print('a'), raise('boom'), print('b')]],
  [
    'an error in a Try block',
    'boom tidy on',
    [TRY, raise('boom'), print('no'), CATCH, print(x), FINALLY, print('tidy'), END_TRY, print('on')],
  ],
  [
    'a Try block without an error',
    'a tidy',
    [TRY, print('a'), CATCH, print('no'), FINALLY, print('tidy'), END_TRY],
  ],
  [
    'an error in a Catch block',
    /^tidy !4 .*two/,
    [TRY, raise('one'), CATCH, raise('two'), FINALLY, print('tidy'), END_TRY],
  ],
  [
    'a Break in a Try block',
    '1',
    [countingLoop(1, 3), TRY, BREAK, CATCH, FINALLY, print(i), END_TRY, END_LOOP],
  ],
  [
    'an If with an invalid condition in a Try block',
    '变量“none”还没有值',
    [TRY, conditional(variable('none'), 'true'), END_IF, CATCH, print(x), END_TRY],
  ],
  [
    'disabled actions, branches and blocks',
    'yes',
    [
      disable(raise('no')),
      disable(countingLoop(1, 2)),
      print('no'),
      END_LOOP,
      conditional(1, '==', 2),
      disable(ELSE),
      print('no'),
      END_IF,
      print('yes'),
    ],
  ],
  ['a failed action whose errors are ignored', 'on', [raise('boom', { __skip_err__: 'skip' }), print('on')]],
  ['a block without an end marker', /^!2 .*缺少结束标记/, [print('no'), conditional(1, '==', 1), ELSE]],
  ['overlapping blocks', /^!3 /, [countingLoop(1, 2), conditional(1, '==', 1), END_LOOP, END_IF]],
  ['a Break outside of a loop', /^!1 .*循环中/, [BREAK]],
  ['an action that only the real engine supports', /^!1 .*真实引擎/, [node('Mouse.click')]],
  [
    'a block that only the real engine supports',
    /^!1 .*真实引擎/,
    [node('Window.exist'), print('no'), END_IF],
  ],
  ['an unknown action', /^!1 .*真实引擎/, [{ ...print(''), key: 'constructor', alias: '' }]],
  [
    'calculations with decimal fractions',
    '0.3 1.01 -3',
    [
      calculate(0.1, '+', 0.2),
      print(x),
      calculate(1.005, '*', 1, { decimals: 2 }),
      print(x),
      calculate(-5, '/', 2, { decimals: 0 }),
      print(x),
    ],
  ],
  ['a division by 0', /^!1 .*除以了 0/, [calculate(1, '/', 0)]],
  ['a calculation with a text instead of a number', /^!1 .*“abc”不是数字/, [calculate('abc', '+', 1)]],
  [
    'an endless loop that doubles a text',
    /^!3 .*太长/,
    [setVariable('x', 'a'), conditional(1, 'true', '', 'Code.While'), setVariable('x', [x, x]), END_LOOP],
  ],
  [
    'expressions with indexes and methods of variables',
    'Q572',
    [
      setVariable('x', '{"a.b": [" q ", 5], "名": 7}', 'Dict'),
      print(...["x['a.b'][0].strip().upper()", "x['a.b'][-1]", 'x.名', "len(x['a.b'])"].map(variable)),
    ],
  ],
  [
    'an expression that tries to read the JavaScript property constructor',
    /^!2 .*constructor/,
    [setVariable('x', '{}', 'Dict'), print(variable('x.constructor'))],
  ],
  [
    'a shifted date that is split into its parts',
    '["2024","03","01"]',
    [
      node('Data.shift_date', { from: '2024-02-28 10:00:00', days: 2, date: 'x' }),
      node('Data.split_text', { text: x, separator: '-', parts: 'x' }),
      print(x),
    ],
  ],
  [
    'data table cells with the texts 007, 12 and 1.50',
    '["007",12,""] ["","",""] ["","","1.50"] 12',
    [
      node('DataTable.append_row', { cells: '["007", "12"]' }),
      node('DataTable.write_cell', { row: 3, column: 'c', value: '1.50' }),
      node('DataTable.loop_data_table', { cells: 'x' }),
      print(x),
      END_LOOP,
      node('DataTable.read_cell', { column: 2, cell: 'x' }),
      print(x),
    ],
  ],
  ['a change of row 0 in the data table', /^!1 .*“0”/, [node('DataTable.write_cell', { row: 0 })]],
  [
    'actions that write, find and read a file',
    'ab',
    [
      setVariable('x', join(folder, 'new', 'a.txt')),
      node('File.file_exist', { file_path: x, exist_type: 'not_exist' }),
      node('File.write_text', { file_path: x, content: 'a' }),
      node('File.write_text', { file_path: x, content: 'b' }),
      END_IF,
      node('Folder.folder_exist', { folder_path: x }),
      print('no'),
      END_IF,
      node('Folder.list_files', { folder_path: join(folder, 'new'), files: 'x' }),
      node('File.read_text', { file_path: variable('x[0]'), content: 'x' }),
      print(x),
    ],
  ],
  [
    'a Python expression that changes a variable',
    '[1,2,3]18446744073709551616',
    [
      setVariable('x', '[1, 2]', 'List'),
      setVariable('i', python('x.append(sum(x))')),
      print(x, python('2 ** 64')),
    ],
  ],
  [
    'a variable whose text looks like Python code',
    '24',
    [setVariable('x', '"); print("hacked"); ("\n'), print(python('len(x)'))],
  ],
  ['a Python expression that causes an error', /^!1 .*ZeroDivisionError/, [print(python('1 / 0'))]],
  [
    'a Python expression that ends the Python process',
    'Python 意外退出2',
    [TRY, print(python('__import__("os")._exit(1)')), CATCH, print(x, python('1 + 1')), END_TRY],
  ],
])('if the flow of a robot contains %s, the output of the robot is %s', async (_, expected, flow) => {
  const printed = await getOutputOfFlow(flow)
  // A text must match the whole output. Rows with long error messages use a pattern, which checks
  // only the line and the telling part of the message.
  if (typeof expected === 'string') expect(printed).toBe(expected)
  else expect(printed).toMatch(expected)
})

// Texts that look like numbers are compared as numbers, so 10 is greater than 9 although it sorts
// first as text. A leading zero prevents this, so 007 differs from 7. The two 18-digit texts
// differ only in the last digit and would be equal as JavaScript numbers. A list contains an item
// only if the whole item matches: [10, 2] contains "2", but not "1", although its text does.
test.each([
  ['10', '>', '9', true],
  ['1.0', '==', '1', true],
  [' 300', '<', '100', false],
  [' a', '==', 'a', false],
  ['007', '==', '7', false],
  ['110101199003071234', '==', '110101199003071235', false],
  ['2026-01-31', '<', '2026-02-01', true],
  ['', '==', '0', false],
  ['abc', 'contains', 'bc', true],
  [python('[10, 2]'), 'contains', '1', false],
  [python('[10, 2]'), 'contains', '2', true],
  [python('{}'), 'isnull', '', true],
  ['0', 'isnull', '', false],
  ['False', 'true', '', false],
])('an If action evaluates the condition %j %s %j to %s', async (left, condition, right, isTrue) => {
  // Both branches print something, so an If that is skipped entirely can't pass for a false
  // condition.
  expect(
    await getOutputOfFlow([conditional(left, condition, right), print(true), ELSE, print(false), END_IF]),
  ).toBe(String(isTrue))
})

/**
 * Each printed number is the position of its action in this flow, starting with 1. Inserting or
 * removing an action shifts the positions, so the numbers and the ranges below must then change
 * too.
 */
const flowWithPrintedLineNumbers = [
  print(1),
  countingLoop(1, 2),
  print(3),
  conditional(1, '==', 1),
  print(5),
  ELSE,
  print(7),
  END_IF,
  BREAK,
  print(10),
  END_LOOP,
  TRY,
  raise('13'),
  CATCH,
  print(15),
  FINALLY,
  print(17),
  END_TRY,
]

test.each([
  [{ line: 1, end_line: 1 }, '1'],
  [{ line: 2, end_line: 3 }, '3 3'],
  [{ line: 5 }, '5 15 17'],
  [{ line: 7, end_line: 10 }, '7'],
  [{ line: 13 }, '15 17'],
  [{ line: 15 }, '15 17'],
  [{ line: 17 }, '17'],
])('if a run is limited to the line range %j of a flow, the robot prints %j', async (lines, expected) => {
  expect(await getOutputOfFlow(flowWithPrintedLineNumbers, lines)).toBe(expected)
})

test('a failed action is repeated until the action succeeds or has used up its retries', async () => {
  const robot = await newRobot()
  // The counter must be a global variable, because each call of the sub-flow starts with fresh
  // local variables. Every run begins again with the initial value.
  await robot.addGlobal('tries', 'Int', '')
  const tries = globalVariable('tries')
  const process = await robot.addProcess('flaky', [
    calculate(tries, '+', 1, { number: tries }),
    print(tries),
    conditional(tries, '<', 3),
    raise('not yet'),
    END_IF,
  ])
  const call = (retries: number) =>
    node('Script.process', { process, __skip_err__: 'retry', __retry_time__: retries, __retry_interval__: 0 })
  await robot.save([call(5)])
  expect(await getOutput(robot.robotId)).toBe('1 2 3')
  await robot.save([call(1)])
  expect(await getOutput(robot.robotId)).toMatch(/^1 2 !4 .*not yet/)
})

test('each call of a sub-flow has its own variables, inputs and outputs', async () => {
  const robot = await newRobot()
  // The process is created empty, because its flow calls itself and therefore needs the id first.
  const processId = await robot.addProcess('factorial', [])
  await robot.addParameter('n', { processId, varType: 'Int', varValue: '3' })
  await robot.addParameter('product', { processId, varType: 'Int', varValue: '1', varDirection: 1 })
  const n = parameter('n')
  const call = (given: Record<string, unknown>) =>
    node('Script.process', { process: processId, process_param: inputs(given), outputs: 'out' })
  const product = variable("out['product']")
  // Computes n * product(n - 1) and stops at n = 1, where the product keeps its initial value 1.
  // The inner call overwrites neither `n` nor `x` of its caller.
  await robot.save(
    [
      conditional(n, '!=', 1),
      calculate(n, '-', 1),
      call({ n: x }),
      calculate(n, '*', product, { number: parameter('product') }),
      END_IF,
    ],
    processId,
  )

  await robot.save([
    setVariable('x', 'mine'),
    call({ n: 5 }),
    print(product, x),
    call({}),
    print(product),
    call({ n: 'many' }),
  ])
  expect(await getOutput(robot.robotId)).toMatch(/^120mine 6 !6 .*n: “many”不是数字/)
  await robot.save([call({ n: 0 })])
  expect(await getOutput(robot.robotId)).toMatch(/^!3 .*嵌套太深/)
})

test('a Python module can import other modules of the robot and change global variables', async () => {
  const robot = await newRobot()
  // The initial value is itself a Python expression, so the variable starts with 42.
  await robot.addGlobal('总数', 'Int', JSON.stringify([python('6 * 7')]))
  await robot.addModule('工具', 'def double(n):\n    return n * 2\n')
  const moduleId = await robot.addModule(
    'work',
    'import 工具\ndef main(args):\n    print("收到", args["n"], end="")\n    gv["总数"] += 1\n    args["out"] = 工具.double(10 // args["n"])\n',
  )
  await robot.addParameter('n', { moduleId, varType: 'Int', varValue: '10' })
  await robot.addParameter('out', { moduleId, varDirection: 1 })
  const call = (n: number) =>
    node('Script.module', { module: moduleId, module_param: inputs({ n }), returned: 'x' })
  // The first call computes 10 // 2 = 5, doubles it to 10 and raises the global variable to 43.
  // The last call prints its input and then divides by 0.
  await robot.save([call(2), print(x, globalVariable('总数')), call(0)])

  const run = await startRun(engine, robot.robotId)
  await run.end()
  expect(run.printed()).toEqual(['收到 2', '{"out":10}43', '收到 0'])
  // The traceback must name both the line in the Python module and the line of the main flow that
  // called it.
  expect(run.frames.at(-2)?.data.error_traceback).toMatch(/"work", line 5[^]*ZeroDivisionError[^]*主流程:3/)
  // If the run starts with the module itself, no action passes inputs, so `n` has its stored value
  // 10.
  expect(await getOutput(robot.robotId, { process_id: moduleId })).toBe('收到 10')
})

test('if Python is not installed, a run fails only at an action that contains Python code', async ({
  onTestFinished,
}) => {
  const { PATH } = process.env
  // Registered before PATH changes, so that PATH is restored even if the expectation fails.
  onTestFinished(() => void (process.env.PATH = PATH))
  process.env.PATH = folder
  expect(
    await getOutputOfFlow([setVariable('x', ' a '), print(variable('x.strip()')), print(python('1'))]),
  ).toMatch(/^a !3 .*Python 3/)
})
