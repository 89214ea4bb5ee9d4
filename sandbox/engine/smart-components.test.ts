/*
 * Tests smart components, which are Python functions that a robot can call as actions, against a
 * running test engine. The same function serves twice: first its description is read from the
 * code, then a robot runs it. The engine is shared by all tests here, so each run test stores
 * robots of its own.
 */
import { expect, test } from 'vitest'
import { print, variable } from './samples/flow-builder'
import { startTestEngine } from './test-engine'
import { startRun, storeRobot } from './test-robots'

const engine = await startTestEngine()
const describeCode = (code: string) => engine.post<object>('/scheduler/smart/code-to-meta', { code })

const DIVIDE = `def divide(whole: int, parts: int = 4, *, says: bool = True, names=['a']):
    """Divide

    Shares it out

    inputs:
        whole: The whole
    outputs:
        each (int): Share
        rest: Rest
    """
    return divmod(whole, parts)`

test('the title and the parameters of a smart component are read from its Python code', async () => {
  // The statement that raises SystemExit stands before the function, so running the module would
  // never reach the definition. Expected packages leave out the standard modules os and json, turn
  // yaml into its package name PyYAML, and cut the submodule off some_package.
  const code = `import os.path, json, yaml\nfrom some_package.part import x\nraise SystemExit\n${DIVIDE}\ndef _helper(): pass`
  expect(await describeCode(code)).toMatchObject({
    title: 'Divide',
    comment: 'Shares it out',
    packages: ['PyYAML', 'some_package'],
    inputList: [
      { key: 'whole', title: 'The whole', types: 'Int', required: true },
      { key: 'parts', required: false, value: [{ type: 'other', value: '4' }] },
      { key: 'says', value: true },
      { key: 'names', value: [{ type: 'python', value: "['a']" }] },
    ],
    outputList: [{ key: 'each', title: 'Share', types: 'Int' }, { key: 'rest' }],
  })
})

test.each([
  ['x = 1\ndef broken(:', '第 2 行'],
  ['x = 1', '没有可调用的函数'],
])(
  'if a smart component has the Python code %j, reading its description fails with the error %s',
  (code, reason) => expect(describeCode(code)).rejects.toThrow(reason),
)

test('a robot runs the selected version of a smart component, not the newest version', async () => {
  const { robotId, save } = await storeRobot(engine, 'Smart')
  // The second version raises an error, so the expected output can't appear if the newest version
  // runs by mistake.
  const codes = [DIVIDE, 'def newer():\n    raise ValueError']
  const versionList = await Promise.all(
    codes.map(async (smartCode, index) => ({
      ...(await describeCode(smartCode)),
      smartCode,
      version: index + 1,
    })),
  )
  const component = { robotId, smartId: '', smartType: 'data_process', detail: { versionList } }
  const { smartId } = await engine.post<{ smartId: string }>('/api/robot/smart/save', component)
  // The spread print action serves as a template whose key and lists are replaced. Only the input
  // whole is given, so parts keeps its default of 4, and divmod(14, 4) returns 3 and 2, which go
  // to the two output variables in order.
  const action = {
    ...print(''),
    key: `Smart.run_code.${smartId}`,
    version: 1,
    inputList: [{ key: 'whole', value: [{ type: 'other', value: '14' }] }],
    outputList: ['each', 'rest'].map((key) => ({ key, value: [variable(key)] })),
  }
  await save([action, print(variable('each'), ' and ', variable('rest'))])
  const run = await startRun(engine, robotId)
  await run.end()
  expect(run.printed()).toContain('3 and 2')

  // Saving the existing component under the id of a second robot has to fail, so a component can't
  // move from one robot to another.
  const other = await storeRobot(engine, 'Other')
  await expect(
    engine.post('/api/robot/smart/save', { ...component, smartId, robotId: other.robotId }),
  ).rejects.toThrow('另一个应用')
})
