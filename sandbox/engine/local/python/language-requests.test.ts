/*
 * Tests the code editor's requests about Python code against a real language server, through the
 * engine's HTTP routes. The tests share one engine and one robot, so modules and packages that a
 * test adds stay there for later ones. Each session is opened first, and its id then becomes part
 * of the path of every question. Packages come from wheels that the tests build themselves.
 */
import { expect, test, vi } from 'vitest'
import type { CompletionList, Diagnostic } from 'vscode-languageserver-protocol'
import { startTestEngine } from '../../test-engine'
import { storeRobot } from '../../test-robots'
import { useLocalWheels } from './test-wheels'

vi.setConfig({ testTimeout: 90_000 })

const engine = await startTestEngine()
const addWheel = useLocalWheels()
const { robotId, addModule } = await storeRobot(engine, 'Checked')

/**
 * Opens a session with empty code, so the code under test reaches the language server only with
 * the later questions. `send` gives the raw response, for checking its status, and `ask` gives the
 * parsed body.
 */
async function startSession(locale = 'en') {
  const started = await engine.steer('/scheduler/lsp/session', { code: '', locale, project_id: robotId })
  const { sessionId } = await started.json()
  const send = (name: string, body: object) =>
    engine.steer(`/scheduler/lsp/session/${sessionId}/${name}`, body)
  const ask = async (name: string, body: object) => (await send(name, body)).json()
  async function findProblems(code: string) {
    const { diagnostics }: { diagnostics: Diagnostic[] } = await ask('diagnostics', { code })
    // Severity 4 is a hint in the language server protocol, such as for an unused name, and
    // doesn't count as a problem.
    return diagnostics.filter(({ severity }) => severity !== 4).map(({ message }) => message)
  }
  return { send, ask, findProblems }
}

test('the Python language server ignores the code of earlier requests and of other sessions', async () => {
  const [firstSession, secondSession] = await Promise.all([startSession(), startSession()])
  // The name is misspelt on purpose. The second session then defines `totl`, which must not leak
  // into the first.
  expect(await firstSession.findProblems('print(totl)')).toEqual(['"totl" is not defined'])
  expect(await secondSession.findProblems('totl = 1')).toEqual([])
  expect(await firstSession.findProblems('print(1)')).toEqual([])

  const code = 'def double(amount: int):\n    """Twice as much."""\n    return amount * 2\ndouble('
  const codeAndPosition = (line: number, character: number) => ({ code, position: { line, character } })
  expect((await firstSession.ask('hover', codeAndPosition(3, 2))).hover.contents.value).toContain(
    'Twice as much.',
  )
  expect(
    (await firstSession.ask('signature', codeAndPosition(3, 7))).signatureHelp.signatures[0].label,
  ).toContain('amount: int')

  const { completionList }: { completionList: CompletionList } = await firstSession.ask(
    'completion',
    codeAndPosition(3, 3),
  )
  const completionItem = completionList.items.find(({ label }) => label === 'double')
  const resolved = await firstSession.ask('completionresolve', { completionItem })
  expect(resolved.completionItem.documentation.value).toContain('Twice as much.')

  const { edits } = await firstSession.ask('rename', { ...codeAndPosition(0, 5), newName: 'twice' })
  expect(edits.documentChanges).toMatchObject([{ edits: [{ newText: 'twice' }, { newText: 'twice' }] }])
})

test("the Python code check accepts imports of the robot's own modules and installed packages", async () => {
  // The module has to exist before the session starts, because a session writes the robot's
  // modules to its folder only at the start.
  await addModule('金额', 'def total(): ...')
  const code = 'import 金额, tiny_tax\nprint(金额.total(), tiny_tax.RATE, gv, args)'
  const sessionBeforeInstallation = await startSession()
  expect(await sessionBeforeInstallation.findProblems(code)).toEqual([
    'Import "tiny_tax" could not be resolved',
  ])

  addWheel('tiny_tax', '1.0', { 'tiny_tax.py': 'RATE = 6' })
  await (await engine.steer('/scheduler/pip/install', { project_id: robotId, package: 'tiny_tax' })).text()
  // The installed packages are part of the settings with which the language server was started.
  // After the installation they differ, so the old session is over.
  expect((await sessionBeforeInstallation.send('diagnostics', { code })).status).toBe(404)
  // The locale also belongs to these settings, so this session gets a new server, whose messages
  // are in Chinese.
  expect(await (await startSession('zh')).findProblems(`${code}\nnope`)).toContain('未定义“nope”')
  expect(await (await startSession('zh')).findProblems(code)).toEqual([])
})
