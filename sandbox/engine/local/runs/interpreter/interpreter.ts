import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { Row } from '../../../base/table'
import type { RobotSnapshot } from '../../../state/rows/robot-snapshot'
import type { Process } from '../../../state/rows/process'
import type { SavedNode } from '../../../state/saved-flow'
import { getActionBehaviour, getBlockKind } from '../atoms/atom-table'
import {
  type Block,
  convertActionsToBlocks,
  type Branch,
  BrokenBlock,
  JUMP_KEYS,
  type Line,
  selectBlocksInLines,
} from './blocks'
import { evaluateParameter, runPython, type Scope, parseStoredValue } from './evaluate'
import { getOutputValues, initializeGlobals, initializeParameters } from './initial-values'
import type { Host, Place } from './host'
import { perform } from './perform'
import { type Inputs, Step } from './step'
import { StepFailure } from './step-failure'
import { Variables } from './variables'

const DEEPEST_CALL = 100
const TOO_DEEP = t('子流程嵌套太深', 'Sub-processes call each other too deeply')
const NOTHING_TO_CALL = t(
  '没有选择子流程或模块，或它已被删除',
  'No sub-process or module is chosen, or it is gone',
)

interface Caller {
  place: Place
  depth: number
  /**
   * Selects the blocks to execute, because the user can run only some lines of a flow. Missing for sub-flows,
   * which are always executed completely.
   */
  choose?: (blocks: Block[]) => Block[]
}

/** The state of a flow while it is being executed. */
interface Frame {
  process: Row<Process>
  variables: Variables
  depth: number
}

/**
 * If an action Break or Continue has ended the current round of a loop, the key of this action. Otherwise
 * undefined.
 */
type Jump = string | undefined

interface Entry {
  /** Id of the flow or Python module to run. */
  resourceId: string
  /** Values for the input parameters as they are stored, by the names of the parameters. */
  values: Record<string, string>
  /**
   * Values for the input parameters of a reusable component. The robot that uses the component has already
   * calculated them.
   */
  inputs?: Inputs
  firstLine?: number
  lastLine?: number
}

export function parseNodes({ name, json }: Process): SavedNode[] {
  const nodes = JSON.parse(json)
  if (!Array.isArray(nodes)) {
    throw new Failure(t(`流程“${name}”已损坏`, `The process "${name}" is damaged`), { status: 400 })
  }
  return nodes.map((node) => ({ inputList: [], outputList: [], advanced: [], exception: [], ...node }))
}

function placeOf({ id, name }: Row<Process>, { node, number }: Line): Place {
  return { line: number, line_id: node.id, process: name, process_id: id, atomic: node.alias || node.key }
}

/** Runs a robot by executing the actions of its flows. */
export class Interpreter {
  private readonly globals = new Map<string, unknown>()
  private readonly parsed = new Map<string, Block[]>()

  constructor(
    private readonly snapshot: RobotSnapshot,
    private readonly host: Host,
  ) {}

  /** Runs a flow or a Python module, and returns its output parameters. */
  async run({
    resourceId,
    values,
    inputs: given,
    firstLine = 1,
    lastLine = Infinity,
  }: Entry): Promise<unknown> {
    const scope = this.newScope({})
    await initializeGlobals(scope, this.snapshot.globals)
    const inputs: Inputs = new Map(given)
    for (const [name, value] of Object.entries(values)) {
      inputs.set(name, await evaluateParameter(scope, parseStoredValue(value)))
    }
    const choose = (blocks: Block[]) => selectBlocksInLines(blocks, firstLine, lastLine)
    return this.call(resourceId, inputs, { place: {}, depth: 0, choose })
  }

  private newScope(place: Place): Scope {
    return { host: this.host, variables: new Variables(this.globals), place }
  }

  private async call(id: string, inputs: Inputs, { place, depth, choose }: Caller): Promise<unknown> {
    if (depth > DEEPEST_CALL) throw new Failure(TOO_DEEP)
    const scope = this.newScope(place)
    const { variables } = scope
    const parameters = this.snapshot.parameters.filter(({ resourceId }) => resourceId === id)
    await initializeParameters(scope, parameters, inputs)

    const process = this.snapshot.processes.find((row) => row.id === id)
    if (process) {
      const blocks = this.blocksOf(process)
      await this.walk(choose?.(blocks) ?? blocks, { process, variables, depth })
      return getOutputValues(parameters, variables.locals)
    }
    const module = this.snapshot.modules.find((row) => row.id === id)?.name
    if (!module) throw new Failure(NOTHING_TO_CALL)
    const { value, args } = await runPython(scope, { module, args: Object.fromEntries(variables.locals) })
    return value ?? getOutputValues(parameters, new Map(Object.entries(args)))
  }

  private blocksOf(process: Row<Process>): Block[] {
    try {
      const blocks = this.parsed.get(process.id) ?? convertActionsToBlocks(parseNodes(process), getBlockKind)
      this.parsed.set(process.id, blocks)
      return blocks
    } catch (error) {
      if (!(error instanceof BrokenBlock)) throw error
      throw StepFailure.at(placeOf(process, error.line), new Failure(error.text), this.host.language)
    }
  }

  private async walk(blocks: Block[], frame: Frame): Promise<Jump> {
    for (const block of blocks) {
      if (block.branches[0].node.disabled) continue
      const jump = await this.enter(block, frame)
      if (jump) return jump
    }
    return undefined
  }

  private async enter({ kind, branches }: Block, frame: Frame): Promise<Jump> {
    const [opening] = branches
    const enabled = branches.filter(({ node }) => !node.disabled)
    if (kind === 'if') return this.choose(enabled, frame)
    if (kind === 'try') return this.attempt(opening, enabled, frame)
    if (kind === 'group') return this.walk(opening.body, frame)
    if (kind === 'action') return this.act(opening, frame)
    // Break and Continue only affect the innermost loop. So don't pass them on to an outer loop.
    await (kind === 'loop' ? this.loop(opening, frame) : this.walk(opening.body, frame))
    return undefined
  }

  private stepAt(line: Line, { process, variables, depth }: Frame): Step {
    const place = placeOf(process, line)
    const scope = { host: this.host, variables, place }
    return new Step(line.node, scope, (id, inputs) => this.call(id, inputs, { place, depth: depth + 1 }))
  }

  /**
   * Calls `work`, which executes one action of a flow. The debugger can stop the run before this action.
   * Errors are reported with the line number of the action.
   */
  private async at<Result>(line: Line, frame: Frame, work: (step: Step) => Result): Promise<Awaited<Result>> {
    const step = this.stepAt(line, frame)
    await this.host.beforeLine(step.scope.place, line.node, frame.variables)
    try {
      return await work(step)
    } catch (error) {
      this.host.signal.throwIfAborted()
      throw StepFailure.at(step.scope.place, error, this.host.language)
    }
  }

  /**
   * Executes a single action of a flow. Break and Continue do nothing here, but the debugger can stop at them
   * like at any other action.
   */
  private async act(line: Line, frame: Frame): Promise<Jump> {
    const jump = JUMP_KEYS.find((key) => key === line.node.key)
    const behaviour = getActionBehaviour(line.node.key)
    await this.at(line, frame, (step) => !jump && 'act' in behaviour && perform(step, behaviour.act))
    return jump
  }

  private async choose(branches: Branch[], frame: Frame): Promise<Jump> {
    for (const branch of branches) {
      const behaviour = getActionBehaviour(branch.node.key)
      const holds = !('test' in behaviour) || (await this.at(branch, frame, behaviour.test))
      if (holds) return this.walk(branch.body, frame)
    }
    return undefined
  }

  private async loop(branch: Branch, frame: Frame): Promise<void> {
    const behaviour = getActionBehaviour(branch.node.key)
    if (!('rounds' in behaviour)) return
    let rounds: AsyncIterator<void> | undefined
    const next = (step: Step) => (rounds ??= behaviour.rounds(step)).next()
    while (!(await this.at(branch, frame, next)).done) {
      if ((await this.walk(branch.body, frame)) === 'Code.Break') return
    }
  }

  private async attempt(opening: Branch, branches: Branch[], frame: Frame): Promise<Jump> {
    const handler = branches.find(({ node }) => node.key === 'Code.Catch')
    const cleanUp = branches.find(({ node }) => node.key === 'Code.Finally')
    const guarded = this.walk(opening.body, frame).catch((error: unknown) => {
      if (!handler || !(error instanceof StepFailure)) throw error
      const { place, message } = error
      const text = t(
        `已捕获“${place.atomic}”的错误：${message}`,
        `Caught an error of "${place.atomic}": ${message}`,
      )
      this.host.report({
        log_type: 'code',
        status: 'error',
        log_level: 'warning',
        msg_str: text[this.host.language],
        ...place,
      })
      this.stepAt(handler, frame).set('error', message)
      return this.walk(handler.body, frame)
    })
    await Promise.allSettled([guarded])
    this.host.signal.throwIfAborted()
    return (await this.walk(cleanUp?.body ?? [], frame)) ?? guarded
  }
}
