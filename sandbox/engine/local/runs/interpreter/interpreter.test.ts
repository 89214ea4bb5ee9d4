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
const folder = mkdtempSync(join(tmpdir(), 'quorvix-files-'))
afterAll(() => rmSync(folder, { recursive: true }))

let count = 0
const newRobot = (flow?: SavedNode[]) => storeRobot(engine, `robot ${++count}`, flow)

/**
 * Runs a robot and returns the texts that it has printed. If the run has failed, the line and the message of
 * the error are added to these texts.
 */
async function outcome(robotId: string, request?: object): Promise<string> {
  const run = await startRun(engine, robotId, request)
  const { data } = await run.end()
  const error = run.frames.at(-2)?.data
  const failure = data.status === 'task_error' ? [`!${error?.line ?? ''} ${error?.msg_str}`] : []
  return [...run.printed(), ...failure].join(' ')
}
const outcomeOf = async (flow: SavedNode[], request?: object) =>
  outcome((await newRobot(flow)).robotId, request)

const [i, x] = [variable('i'), variable('x')]
const set = (name: unknown, value: unknown, value_type = 'Any') =>
  node('Data.set_variable', { variable: name, value, value_type })
const when = (args1: unknown, condition: string, args2: unknown = '', key = 'Code.If') =>
  node(key, { args1, condition, args2 })
const counting = (start: unknown, end: unknown, step = 1) =>
  node('Code.ForStep', { start, end, step, index: 'i' })
const calculate = (left: unknown, operator: string, right: unknown, more = {}) =>
  node('Data.calculate', { left, operator, right, number: 'x', ...more })
const raise = (message: string, more = {}) => node('Common.raise', { message, ...more })
const off = (line: SavedNode) => ({ ...line, disabled: true })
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
const CATCH = node('Code.Catch', { error: 'x' })

test.each<[string, SavedNode[], string | RegExp]>([
  [
    'only the first branch that holds',
    [
      counting(1, 3),
      when(i, '==', 1),
      print('one'),
      when(i, '<', 3, 'Code.ElseIf'),
      print('few'),
      ELSE,
      print('many'),
      END_IF,
      END_LOOP,
    ],
    'one few many',
  ],
  [
    'counting down, in fractions, and not at all',
    [
      counting(3, 1, -2),
      print(i),
      END_LOOP,
      counting(0.1, 0.3, 0.1),
      print(i),
      END_LOOP,
      counting(2, 1),
      print('never'),
      END_LOOP,
    ],
    '3 1 0.1 0.2 0.3',
  ],
  ['a step of 0', [counting(1, 2, 0), END_LOOP], /^!1 .*不能是 0/],
  [
    'break and continue act on the inner loop',
    [
      counting(1, 2),
      counting(1, 9),
      when(i, '==', 2),
      CONTINUE,
      END_IF,
      node('Code.Group'),
      when(i, '>', 3),
      BREAK,
      END_IF,
      node('Code.GroupEnd'),
      print(i),
      END_LOOP,
      print('|'),
      END_LOOP,
    ],
    '1 3 | 1 3 |',
  ],
  [
    'while tests anew',
    [set('x', 1), when(x, '<', 20, 'Code.While'), calculate(x, '*', 3), END_LOOP, print(x)],
    '27',
  ],
  [
    'a list that grows in its loop',
    [
      set('x', '["a", "b"]', 'List'),
      node('Code.ForList', { list: x, item: 'i', position: 'n' }),
      node('Data.append_item', { list: x, item: [i, variable('n')] }),
      END_LOOP,
      print(x),
    ],
    '["a","b","a1","b2"]',
  ],
  [
    'a variable is set to a copy',
    [
      set('x', '[]', 'List'),
      set('y', x),
      node('Data.append_item', { list: x, item: x }),
      print(x, variable('y')),
    ],
    '[[]][]',
  ],
  [
    'the entries of a dictionary',
    [node('Code.ForDict', { dictionary: '{"a": 1, "b": 2}', key: 'i', value: 'x' }), print(i, x), END_LOOP],
    'a1 b2',
  ],
  ['an error ends the run at its line', [print('a'), raise('boom'), print('b')], 'a !2 “报告错误”出错：boom'],
  [
    'an error is caught',
    [TRY, raise('boom'), print('no'), CATCH, print(x), FINALLY, print('tidy'), END_TRY, print('on')],
    'boom tidy on',
  ],
  ['no error, no catch', [TRY, print('a'), CATCH, print('no'), FINALLY, print('tidy'), END_TRY], 'a tidy'],
  [
    'an error in the catch goes on after the finally',
    [TRY, raise('one'), CATCH, raise('two'), FINALLY, print('tidy'), END_TRY],
    /^tidy !4 .*two/,
  ],
  [
    'a break passes through the finally',
    [counting(1, 3), TRY, BREAK, CATCH, FINALLY, print(i), END_TRY, END_LOOP],
    '1',
  ],
  [
    'an error in a condition is caught',
    [TRY, when(variable('none'), 'true'), END_IF, CATCH, print(x), END_TRY],
    '变量“none”还没有值',
  ],
  [
    'disabled atoms, branches and blocks',
    [
      off(raise('no')),
      off(counting(1, 2)),
      print('no'),
      END_LOOP,
      when(1, '==', 2),
      off(ELSE),
      print('no'),
      END_IF,
      print('yes'),
    ],
    'yes',
  ],
  ['a skipped error', [raise('boom', { __skip_err__: 'skip' }), print('on')], 'on'],
  ['a block without its end runs nothing', [print('no'), when(1, '==', 1), ELSE], /^!2 .*缺少结束标记/],
  ['blocks that cross', [counting(1, 2), when(1, '==', 1), END_LOOP, END_IF], /^!3 /],
  ['a break outside a loop', [BREAK], /^!1 .*循环中/],
  ['an atom of the real engine', [node('Mouse.click')], /^!1 .*真实引擎/],
  ['a block of the real engine', [node('Window.exist'), print('no'), END_IF], /^!1 .*真实引擎/],
  ['an unknown atom', [{ ...print(''), key: 'constructor', alias: '' }], /^!1 .*真实引擎/],
  [
    'sums as on paper',
    [
      calculate(0.1, '+', 0.2),
      print(x),
      calculate(1.005, '*', 1, { decimals: 2 }),
      print(x),
      calculate(-5, '/', 2, { decimals: 0 }),
      print(x),
    ],
    '0.3 1.01 -3',
  ],
  ['a division by 0', [calculate(1, '/', 0)], /^!1 .*除以了 0/],
  ['a text for a number', [calculate('abc', '+', 1)], /^!1 .*“abc”不是数字/],
  [
    'a text that doubles for ever',
    [set('x', 'a'), when(1, 'true', '', 'Code.While'), set('x', [x, x]), END_LOOP],
    /^!3 .*太长/,
  ],
  [
    'the uses of the variable chooser',
    [
      set('x', '{"a.b": [" q ", 5], "名": 7}', 'Dict'),
      print(...["x['a.b'][0].strip().upper()", "x['a.b'][-1]", 'x.名', "len(x['a.b'])"].map(variable)),
    ],
    'Q572',
  ],
  [
    'a variable is never code',
    [set('x', '{}', 'Dict'), print(variable('x.constructor'))],
    /^!2 .*constructor/,
  ],
  [
    'dates and split texts',
    [
      node('Data.shift_date', { from: '2024-02-28 10:00:00', days: 2, date: 'x' }),
      node('Data.split_text', { text: x, separator: '-', parts: 'x' }),
      print(x),
    ],
    '["2024","03","01"]',
  ],
  [
    'cells keep codes and add up numbers',
    [
      node('DataTable.append_row', { cells: '["007", "12"]' }),
      node('DataTable.write_cell', { row: 3, column: 'c', value: '1.50' }),
      node('DataTable.loop_data_table', { cells: 'x' }),
      print(x),
      END_LOOP,
      node('DataTable.read_cell', { column: 2, cell: 'x' }),
      print(x),
    ],
    '["007",12,""] ["","",""] ["","","1.50"] 12',
  ],
  ['a row 0', [node('DataTable.write_cell', { row: 0 })], /^!1 .*“0”/],
  [
    'files and folders',
    [
      set('x', join(folder, 'new', 'a.txt')),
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
    'ab',
  ],
  [
    'Python reads and changes variables',
    [set('x', '[1, 2]', 'List'), set('i', python('x.append(sum(x))')), print(x, python('2 ** 64'))],
    '[1,2,3]18446744073709551616',
  ],
  ['a value is never Python source', [set('x', '"); print("hacked"); ("\n'), print(python('len(x)'))], '24'],
  ['a Python error', [print(python('1 / 0'))], /^!1 .*ZeroDivisionError/],
  [
    'Python that dies starts anew',
    [TRY, print(python('__import__("os")._exit(1)')), CATCH, print(x, python('1 + 1')), END_TRY],
    'Python 意外退出2',
  ],
])('%s', async (_, flow, expected) => {
  const printed = await outcomeOf(flow)
  if (typeof expected === 'string') expect(printed).toBe(expected)
  else expect(printed).toMatch(expected)
})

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
])('%j %s %j is %s', async (left, condition, right, holds) => {
  expect(await outcomeOf([when(left, condition, right), print(true), ELSE, print(false), END_IF])).toBe(
    String(holds),
  )
})

const ranged = [
  print(1),
  counting(1, 2),
  print(3),
  when(1, '==', 1),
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
])('the lines %j', async (lines, expected) => {
  expect(await outcomeOf(ranged, lines)).toBe(expected)
})

test('an atom is tried again as often as it says, and no more once it works', async () => {
  const robot = await newRobot()
  await robot.addGlobal('tries', 'Int', '')
  const tries = globalVariable('tries')
  const process = await robot.addProcess('flaky', [
    calculate(tries, '+', 1, { number: tries }),
    print(tries),
    when(tries, '<', 3),
    raise('not yet'),
    END_IF,
  ])
  const call = (retries: number) =>
    node('Script.process', { process, __skip_err__: 'retry', __retry_time__: retries, __retry_interval__: 0 })
  await robot.save([call(5)])
  expect(await outcome(robot.robotId)).toBe('1 2 3')
  await robot.save([call(1)])
  expect(await outcome(robot.robotId)).toMatch(/^1 2 !4 .*not yet/)
})

test('each call of a sub-process has its own variables, takes inputs and gives outputs', async () => {
  const robot = await newRobot()
  const processId = await robot.addProcess('factorial', [])
  await robot.addParameter('n', { processId, varType: 'Int', varValue: '3' })
  await robot.addParameter('product', { processId, varType: 'Int', varValue: '1', varDirection: 1 })
  const n = parameter('n')
  const call = (given: Record<string, unknown>) =>
    node('Script.process', { process: processId, process_param: inputs(given), outputs: 'out' })
  const product = variable("out['product']")
  await robot.save(
    [
      when(n, '!=', 1),
      calculate(n, '-', 1),
      call({ n: x }),
      calculate(n, '*', product, { number: parameter('product') }),
      END_IF,
    ],
    processId,
  )

  await robot.save([
    set('x', 'mine'),
    call({ n: 5 }),
    print(product, x),
    call({}),
    print(product),
    call({ n: 'many' }),
  ])
  expect(await outcome(robot.robotId)).toMatch(/^120mine 6 !6 .*n: “many”不是数字/)
  await robot.save([call({ n: 0 })])
  expect(await outcome(robot.robotId)).toMatch(/^!3 .*嵌套太深/)
})

test('a module gets its inputs, prints, imports its neighbours and changes globals', async () => {
  const robot = await newRobot()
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
  await robot.save([call(2), print(x, globalVariable('总数')), call(0)])

  const run = await startRun(engine, robot.robotId)
  await run.end()
  expect(run.printed()).toEqual(['收到 2', '{"out":10}43', '收到 0'])
  expect(run.frames.at(-2)?.data.error_traceback).toMatch(/"work", line 5[^]*ZeroDivisionError[^]*主流程:3/)
  expect(await outcome(robot.robotId, { process_id: moduleId })).toBe('收到 10')
})

test('without Python only the robots that have Python in them fail', async ({ onTestFinished }) => {
  const { PATH } = process.env
  onTestFinished(() => void (process.env.PATH = PATH))
  process.env.PATH = folder
  expect(await outcomeOf([set('x', ' a '), print(variable('x.strip()')), print(python('1'))])).toMatch(
    /^a !3 .*Python 3/,
  )
})
