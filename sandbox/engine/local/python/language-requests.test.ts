import { expect, test, vi } from 'vitest'
import type { CompletionList, Diagnostic } from 'vscode-languageserver-protocol'
import { startTestEngine } from '../../test-engine'
import { storeRobot } from '../../test-robots'
import { useLocalWheels } from './test-wheels'

vi.setConfig({ testTimeout: 90_000 })

const engine = await startTestEngine()
const addWheel = useLocalWheels()
const { robotId, addModule } = await storeRobot(engine, 'Checked')

async function startSession(locale = 'en') {
  const started = await engine.steer('/scheduler/lsp/session', { code: '', locale, project_id: robotId })
  const { sessionId } = await started.json()
  const send = (name: string, body: object) =>
    engine.steer(`/scheduler/lsp/session/${sessionId}/${name}`, body)
  const ask = async (name: string, body: object) => (await send(name, body)).json()
  async function problemsIn(code: string) {
    const { diagnostics }: { diagnostics: Diagnostic[] } = await ask('diagnostics', { code })
    return diagnostics.filter(({ severity }) => severity !== 4).map(({ message }) => message)
  }
  return { send, ask, problemsIn }
}

test('each session is asked about the text that comes with the question', async () => {
  const [one, other] = await Promise.all([startSession(), startSession()])
  expect(await one.problemsIn('print(totl)')).toEqual(['"totl" is not defined'])
  expect(await other.problemsIn('totl = 1')).toEqual([])
  expect(await one.problemsIn('print(1)')).toEqual([])

  const code = 'def double(amount: int):\n    """Twice as much."""\n    return amount * 2\ndouble('
  const at = (line: number, character: number) => ({ code, position: { line, character } })
  expect((await one.ask('hover', at(3, 2))).hover.contents.value).toContain('Twice as much.')
  expect((await one.ask('signature', at(3, 7))).signatureHelp.signatures[0].label).toContain('amount: int')

  const { completionList }: { completionList: CompletionList } = await one.ask('completion', at(3, 3))
  const completionItem = completionList.items.find(({ label }) => label === 'double')
  const resolved = await one.ask('completionresolve', { completionItem })
  expect(resolved.completionItem.documentation.value).toContain('Twice as much.')

  const { edits } = await one.ask('rename', { ...at(0, 5), newName: 'twice' })
  expect(edits.documentChanges).toMatchObject([{ edits: [{ newText: 'twice' }, { newText: 'twice' }] }])
})

test("what a run can use is known: given names, the robot's modules and its packages", async () => {
  await addModule('金额', 'def total(): ...')
  const code = 'import 金额, tiny_tax\nprint(金额.total(), tiny_tax.RATE, gv, args)'
  const before = await startSession()
  expect(await before.problemsIn(code)).toEqual(['Import "tiny_tax" could not be resolved'])

  addWheel('tiny_tax', '1.0', { 'tiny_tax.py': 'RATE = 6' })
  await (await engine.steer('/scheduler/pip/install', { project_id: robotId, package: 'tiny_tax' })).text()
  expect((await before.send('diagnostics', { code })).status).toBe(404)
  expect(await (await startSession('zh')).problemsIn(`${code}\nnope`)).toContain('未定义“nope”')
  expect(await (await startSession('zh')).problemsIn(code)).toEqual([])
})
