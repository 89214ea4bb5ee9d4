import { spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { PythonModule } from '../../state/rows/python-module'
import { findPythonCommand } from '../python/find-python-command'
import { PYTHON_WORKER } from './python-worker'

type Values = Record<string, unknown>

/**
 * The result of executing Python code. `variables` (of the flow) and `gv` (global variables) contain only the
 * variables that the code has changed.
 */
interface Outcome {
  value: unknown
  args: Values
  variables: Values
  gv: Values
}

type Answer = Outcome | { printed: string } | { error: string; traceback: string }

export class PythonError extends Error {
  constructor(
    reason: string,
    readonly traceback: string,
  ) {
    super(reason)
  }
}

function startWorker(modules: PythonModule[], packageFolder: string, signal: AbortSignal) {
  const [program, ...options] = findPythonCommand()
  const child = spawn(program, [...options, '-X', 'utf8', '-c', PYTHON_WORKER, packageFolder], {
    stdio: ['pipe', 'pipe', 'ignore'],
    signal,
    killSignal: 'SIGKILL',
    windowsHide: true,
  })
  // Ignore the errors of the process. If Python fails, its output ends too, and then the method `run` below
  // throws a Failure.
  for (const source of [child, child.stdin]) source.on('error', () => undefined)
  const send = (message: object) => child.stdin.write(`${JSON.stringify(message)}\n`)
  send(Object.fromEntries(modules.map(({ name, content }) => [name, content])))
  return { send, answers: createInterface(child.stdout)[Symbol.asyncIterator]() }
}

/**
 * The Python process of one run. It starts when the run executes Python code for the first time, and is
 * killed when the run ends.
 */
export class Python {
  private worker?: ReturnType<typeof startWorker>

  constructor(
    private readonly modules: PythonModule[],
    private readonly packageFolder: string,
    private readonly signal: AbortSignal,
  ) {}

  async run(task: object, print: (line: string) => Promise<void>): Promise<Outcome> {
    this.worker ??= startWorker(this.modules, this.packageFolder, this.signal)
    this.worker.send(task)
    for (;;) {
      const line = await this.worker.answers.next()
      if (line.done) break
      const answer: Answer = JSON.parse(line.value)
      if ('error' in answer) throw new PythonError(answer.error, answer.traceback)
      if (!('printed' in answer)) return answer
      await print(answer.printed)
    }
    this.worker = undefined
    throw new Failure(t('Python 意外退出', 'Python has ended unexpectedly'))
  }
}
