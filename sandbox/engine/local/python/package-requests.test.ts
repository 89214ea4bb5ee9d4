/*
 * Tests how Python packages get into the folder of a robot, both on request and automatically
 * before a run. The tests build small wheels, install them with the real pip and then run a module
 * that imports them, so the printed text shows which version was really loaded. All tests share
 * one engine and the same collection of wheels, and therefore use different package names.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { node } from '../../samples/flow-builder'
import { startTestEngine } from '../../test-engine'
import { startRun, storeRobot } from '../../test-robots'
import { useLocalWheels } from './test-wheels'

const engine = await startTestEngine()
const addWheel = useLocalWheels()

/**
 * Returns the response as text, because an installation answers with the output of pip, while a
 * refused request answers with JSON.
 */
async function install(robotId: string, request: object): Promise<string> {
  const answer = await engine.steer('/scheduler/pip/install', { project_id: robotId, ...request })
  return answer.text()
}

const getInstalledVersion = async (robotId: string, name: string) =>
  (
    await engine.post<{ version: string }>('/scheduler/package/version', {
      project_id: robotId,
      package: name,
    })
  ).version

/**
 * Stores a robot whose flow has a single step, which runs the given code. `run` can be called
 * repeatedly, and each call gives the printed lines, the final status and the log messages of that
 * run alone.
 */
async function createRobotWithModule(name: string, code: string) {
  const robot = await storeRobot(engine, name)
  await robot.save([node('Script.module', { module: await robot.addModule('job', code) })])
  async function run() {
    const started = await startRun(engine, robot.robotId)
    const end = await started.end()
    await engine.executor.done
    const log = started.frames.map(({ data }) => data.msg_str).join('\n')
    return { printed: started.printed(), status: end.data.status, log }
  }
  return { ...robot, run }
}

test('a Python package can only be imported by the robot for which the package was installed', async () => {
  // Both packages put their files into the folder `acme`, and version 2.0 of `acme_tax` no longer
  // has `legacy.py`. Replacing 1.0 therefore has to delete single files and must not remove the
  // folder.
  addWheel('acme_tax', '1.0', { 'acme/tax.py': 'RATE = 6', 'acme/legacy.py': '' })
  addWheel('acme_tax', '2.0', { 'acme/tax.py': 'RATE = 13' })
  addWheel('acme_coin', '1.0', { 'acme/coin.py': 'SIGN = "¥"' })
  const code = 'from acme import coin, tax\nprint(coin.SIGN, tax.RATE)'
  const { robotId, run } = await createRobotWithModule('With packages', code)
  const folder = join(engine.wholeState.packageFolder, robotId)

  // The name is written differently from the wheel's `acme_tax`. Upper and lower case, hyphens and
  // underscores make no difference in package names.
  const output = await install(robotId, { package: 'Acme-Tax', version: '1.0' })
  expect(output).toMatch(/Successfully installed acme.tax-1\.0[^]*\[DONE\]/i)
  await install(robotId, { package: 'acme-coin' })
  expect(await getInstalledVersion(robotId, 'Acme-Tax')).toBe('1.0')
  expect((await run()).printed).toEqual(['¥ 6'])

  // With an empty version, pip chooses the newest one, here 2.0.
  await install(robotId, { package: 'acme-tax', version: '' })
  expect(await getInstalledVersion(robotId, 'acme-tax')).toBe('2.0')
  // The sign still comes from `acme_coin`, so the update has left the other package in the shared
  // folder intact.
  expect((await run()).printed).toEqual(['¥ 13'])
  expect(existsSync(join(folder, 'acme/legacy.py'))).toBe(false)

  const otherRobot = await createRobotWithModule('Without packages', code)
  expect(await getInstalledVersion(otherRobot.robotId, 'acme-tax')).toBe('')
  // The same code fails here because its imports find nothing in the folder of this robot.
  expect((await otherRobot.run()).status).toBe('task_error')

  // Removing the robot from the state also deletes its package folder.
  engine.wholeState.robots.remove(robotId)
  expect(existsSync(folder)).toBe(false)
}, 90_000)

test('before a robot runs, its missing or outdated Python packages are installed', async () => {
  // As text, 1.10 comes before 1.9. The second pass of the loop below succeeds only if versions
  // are compared by number, so that 1.9 counts as outdated.
  for (const version of ['1.9', '1.10']) addWheel('listed', version, { 'listed.py': `V = '${version}'` })
  const { robotId, run } = await createRobotWithModule('Copied', 'import listed\nprint(listed.V)')
  const addRequirement = (packageName: string, packageVersion: string) =>
    engine.post('/api/robot/require/add', { robotId, packageName, packageVersion })

  for (const version of ['1.9', '1.10']) {
    await addRequirement('listed', version)
    expect((await run()).printed).toEqual([version])
  }
  // Version 1.10 is now present, so another run installs nothing. The Chinese text is the start of
  // the log message about an installation.
  expect((await run()).log).not.toContain('正在安装')

  // No wheel has this name. The run must fail before the module prints anything, and the log must
  // have the output of pip ahead of the engine's own message.
  await addRequirement('absent', '2')
  expect(await run()).toEqual({
    printed: [],
    status: 'task_error',
    log: expect.stringMatching(/No matching distribution[^]*未能安装 Python 包 absent 2/),
  })
}, 90_000)

test("if the package server can't be reached, the response contains the error message of pip", async () => {
  const { robotId } = await storeRobot(engine, 'Offline')
  // While PIP_NO_INDEX is on, pip contacts no package server. It is turned off for this one
  // request, and turned on again so that later tests stay offline.
  vi.stubEnv('PIP_NO_INDEX', '0')
  const output = await install(robotId, { package: 'absent', mirror: 'https://127.0.0.1:1/simple' })
  vi.stubEnv('PIP_NO_INDEX', '1')
  expect(output).toMatch(/127\.0\.0\.1:1[^]*No matching distribution found for absent[^]*stderr/)
  // This marker ends the output of a successful installation, so it must be absent here.
  expect(output).not.toContain('[DONE]')
}, 60_000)

// Each case has one argument that pip could take for something other than a package name or
// version, or a mirror without encryption. The expected texts are parts of the Chinese messages:
// the first three complain about the name, the fourth about the version.
test.each([
  ['an option as the package name', { package: '--requirement=list.txt' }, '包名无效'],
  ['a path as the package name', { package: '../project' }, '包名无效'],
  ['a URL after the package name', { package: 'a @ https://example.test/a.zip' }, '包名无效'],
  ['an option after the version', { package: 'a', version: '1 --pre' }, '版本号无效'],
  ['a package server without HTTPS', { package: 'a', mirror: 'http://example.test/simple' }, 'HTTPS'],
])(
  'if a request to install a Python package contains %s, the response is an error message',
  async (name, request, errorMessage) => {
    const { robotId } = await storeRobot(engine, name)
    expect(JSON.parse(await install(robotId, request)).message).toContain(errorMessage)
  },
)
