import { setTimeout as sleep } from 'node:timers/promises'
import type { LogLevel } from '../../../../../common/run-protocol'
import type { SavedNode } from '../../../state/saved-flow'
import { evaluateParameter, isValuePieceList, type Scope } from './evaluate'
import { asNumber, asText } from './values'

/** Values for the input parameters of a flow or Python module, by the ids or the names of the parameters. */
export type Inputs = Map<string, unknown>

/** Runs a sub-flow or Python module of the same robot, and returns its result. */
type Call = (resourceId: string, inputs: Inputs) => Promise<unknown>

/** The longest delay that the timers of Node support. */
const LONGEST_WAIT_MS = 2 ** 31 - 1

/** One execution of an action of the flow. Reads the parameters of the action and stores its results. */
export class Step {
  /**
   * Whether the action has written something to the log. If not, a line is added to the log, which says that
   * the action is done.
   */
  hasLogged = false
  readonly results: string[] = []

  constructor(
    readonly node: SavedNode,
    readonly scope: Scope,
    readonly call: Call,
  ) {}

  get host() {
    return this.scope.host
  }

  /**
   * Returns a parameter in its stored form, without calculating its value. Some parameters have a special
   * format, which `value` can't read.
   */
  stored(key: string): unknown {
    const { inputList, advanced, exception } = this.node
    return [...inputList, ...advanced, ...exception].find((field) => field.key === key)?.value
  }

  value(key: string): Promise<unknown> {
    return evaluateParameter(this.scope, this.stored(key))
  }

  async text(key: string): Promise<string> {
    return asText(await this.value(key))
  }

  async number(key: string, whenEmpty?: number): Promise<number> {
    const value = await this.value(key)
    return asNumber(value === '' ? whenEmpty : value)
  }

  /** Stores a result of the action in the variable that the user has chosen for this result. */
  set(key: string, value: unknown): void {
    const pieces = this.node.outputList.find((field) => field.key === key)?.value
    const name = (
      isValuePieceList(pieces) ? pieces.map((piece) => piece.value).join('') : asText(pieces)
    ).trim()
    if (!name) return
    this.scope.variables.write(name, value)
    if (this.stored('__res_print__') === true) this.results.push(`${name} = ${asText(value)}`)
  }

  log(text: string, level: LogLevel = 'info'): void {
    this.hasLogged = true
    this.host.report({
      log_type: 'code',
      status: 'res',
      log_level: level,
      msg_str: text,
      ...this.scope.place,
    })
  }

  warn(text: string, status: string): void {
    this.host.report({ log_type: 'code', status, log_level: 'warning', msg_str: text, ...this.scope.place })
  }

  /** Waits for some seconds. Their number is the value of the parameter `key`. */
  async wait(key: string): Promise<void> {
    const ms = (await this.number(key, 0)) * 1000
    if (ms > 0) await sleep(Math.min(ms, LONGEST_WAIT_MS), undefined, { signal: this.host.signal })
  }
}

/**
 * Defines what a kind of action does. Ordinary actions have the function `act`, and conditions have `test`.
 * Loops have `rounds`, which sets the variables of the loop and yields before each round.
 */
export type Behaviour =
  | { act: (step: Step) => unknown }
  | { test: (step: Step) => Promise<boolean> }
  | { rounds: (step: Step) => AsyncIterator<void> }

export type AtomTable = Record<string, Behaviour>
