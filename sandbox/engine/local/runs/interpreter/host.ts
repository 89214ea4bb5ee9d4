import type { RunEventData } from '../../../../../common/run-protocol'
import type { Language } from '../../../base/language'
import type { RobotSnapshot } from '../../../state/rows/robot-snapshot'
import type { SavedNode } from '../../../state/saved-flow'
import type { State } from '../../../state/state'
import type { SandboxBrowser } from '../../picker/sandbox-browser'
import type { Python } from '../python'
import type { RunTable } from '../run-table'
import type { Variables } from './variables'

/**
 * The action of the flow that is being executed, and its position. The fields have the same names as in the
 * messages that the engine sends about a run.
 */
export type Place = Pick<RunEventData, 'line' | 'line_id' | 'process' | 'process_id' | 'atomic'>

export interface ComponentCall {
  componentId: string
  version: number
  /** Values for the input parameters of the reusable component, by the names of the parameters. */
  inputs: Map<string, unknown>
}

/** Everything that the actions of a running flow can use, except for the flow's variables. */
export interface Host {
  /** The stored data of the workspace (a personal space or an organisation) to which the robot belongs. */
  state: State
  language: Language
  /**
   * Aborted when the run ends or the user stops it. Everything that an action of the flow has started must
   * then end too.
   */
  signal: AbortSignal
  table: RunTable
  python: Python
  browser: SandboxBrowser
  elements: RobotSnapshot['elements']
  smartComponents: RobotSnapshot['smartComponents']
  /** Passwords that the robot has read. They are hidden in the log and in the debugger. */
  secrets: Set<string>
  report(data: RunEventData): void
  /**
   * Interrupts the robot for a moment if necessary, so that the engine can handle requests and the editor can
   * receive the messages of the run. Throws an error if the run was stopped.
   */
  pauseIfNeeded(): Promise<void>
  /**
   * Has to be called before each action of a flow is executed. If the action has a breakpoint, waits until
   * the user continues the run.
   */
  beforeLine(place: Place, node: SavedNode, variables: Variables): Promise<void>
  /** Opens a form or the chat window, and returns what the user has entered. */
  ask(window: RunEventData): Promise<unknown>
  /** Runs a reusable component and returns its output parameters. */
  runComponent(call: ComponentCall, caller: Place): Promise<unknown>
}
