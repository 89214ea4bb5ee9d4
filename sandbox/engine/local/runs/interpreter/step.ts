import { setTimeout as sleep } from 'node:timers/promises'
import type { LogLevel } from '../../../../../common/run-protocol'
import type { SavedNode } from '../../../state/saved-flow'
import { evaluateParameter, isPieceList, type Scope } from './evaluate'
import { asNumber, asText } from './values'

/** Values for the input parameters of a process or module. The keys are ids or names of parameters. */
export type Inputs = Map<string, unknown>

/** Runs a process or module of the same robot, and returns its result. */
type Call = (resourceId: string, inputs: Inputs) => Promise<unknown>

/** The longest time for which a timer of Node can wait. */
const LONGEST_WAIT_MS = 2 ** 31 - 1

/** One execution of an atom. Reads the atom's parameters and stores its results. */
export class Step {
  /**
   * Whether the atom has written something to the log. If not, the log gets a line that says that the atom is
   * done.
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
   * Returns a parameter as it is stored. Some parameters have a format of their own, which `value` can't
   * read.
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

  /** Stores a result of the atom in the variable that the user has chosen for it. */
  set(key: string, value: unknown): void {
    const pieces = this.node.outputList.find((field) => field.key === key)?.value
    const name = (isPieceList(pieces) ? pieces.map((piece) => piece.value).join('') : asText(pieces)).trim()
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

  /** Waits for as many seconds as the parameter `key` says. */
  async wait(key: string): Promise<void> {
    const ms = (await this.number(key, 0)) * 1000
    if (ms > 0) await sleep(Math.min(ms, LONGEST_WAIT_MS), undefined, { signal: this.host.signal })
  }
}

/**
 * Defines what an atom does. `act` is for ordinary atoms, and `test` for conditions. `rounds` is for loops:
 * before each round, the function sets the variables of the loop and yields.
 */
export type Behaviour =
  | { act: (step: Step) => unknown }
  | { test: (step: Step) => Promise<boolean> }
  | { rounds: (step: Step) => AsyncIterator<void> }

export type AtomTable = Record<string, Behaviour>
