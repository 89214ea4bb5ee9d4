import { setTimeout as sleep } from 'node:timers/promises'
import type { LogLevel } from '../../../../../common/run-protocol'
import type { SavedNode } from '../../../state/saved-flow'
import { evaluate, isPieceList, type Scope } from './evaluate'
import { asNumber, asText } from './values'

/** Values for the input parameters of a process or module, by parameter name or id. */
export type Inputs = Map<string, unknown>

/** Runs a process or module of the same robot, and gives its result. */
type Call = (resourceId: string, inputs: Inputs) => Promise<unknown>

/** Timers count milliseconds in 32 bits. */
const LONGEST_WAIT_MS = 2 ** 31 - 1

/** One execution of an atom: what it was given, and where its results go. */
export class Step {
  /** An atom that has said nothing itself gets a line that it is done. */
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

  /** As it is saved, for the controls that have a format of their own. */
  stored(key: string): unknown {
    const { inputList, advanced, exception } = this.node
    return [...inputList, ...advanced, ...exception].find((field) => field.key === key)?.value
  }

  value(key: string): Promise<unknown> {
    return evaluate(this.scope, this.stored(key))
  }

  async text(key: string): Promise<string> {
    return asText(await this.value(key))
  }

  async number(key: string, whenEmpty?: number): Promise<number> {
    const value = await this.value(key)
    return asNumber(value === '' ? whenEmpty : value)
  }

  /** Keeps a result in the variable that the output names. */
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

  /** Waits as many seconds as this field says. */
  async wait(key: string): Promise<void> {
    const ms = (await this.number(key, 0)) * 1000
    if (ms > 0) await sleep(Math.min(ms, LONGEST_WAIT_MS), undefined, { signal: this.host.signal })
  }
}

/** What an atom does: something, the test of a condition, or a loop that sets its variables and yields each round. */
export type Behaviour =
  | { act: (step: Step) => unknown }
  | { test: (step: Step) => Promise<boolean> }
  | { rounds: (step: Step) => AsyncIterator<void> }

export type AtomTable = Record<string, Behaviour>
