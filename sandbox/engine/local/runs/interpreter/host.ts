import type { RunEventData } from '../../../../../common/run-protocol'
import type { Language } from '../../../base/language'
import type { RobotSnapshot } from '../../../state/rows/robot-snapshot'
import type { SavedNode } from '../../../state/saved-flow'
import type { State } from '../../../state/state'
import type { SandboxBrowser } from '../../picker/sandbox-browser'
import type { Python } from '../python'
import type { RunTable } from '../run-table'
import type { Variables } from './variables'

/** The current position of a run in the flow. The fields have the same names as in the messages of a run. */
export type Place = Pick<RunEventData, 'line' | 'line_id' | 'process' | 'process_id' | 'atomic'>

export interface ComponentCall {
  componentId: string
  version: number
  /** Values for the input parameters of the component, by the names of the parameters. */
  inputs: Map<string, unknown>
}

/** Everything that the atoms of a run can use besides their variables. */
export interface Host {
  /** The stored data of the robot's workspace. */
  state: State
  language: Language
  /** Aborted when the run ends or is stopped. Everything that an atom has started must then end too. */
  signal: AbortSignal
  table: RunTable
  python: Python
  browser: SandboxBrowser
  elements: RobotSnapshot['elements']
  smartComponents: RobotSnapshot['smartComponents']
  /** Passwords that the robot knows. They are hidden in the log and in the debugger. */
  secrets: Set<string>
  report(data: RunEventData): void
  /**
   * Lets the robot pause, so that the service can handle requests and the page can read its messages. Throws
   * an error if the run was stopped.
   */
  pauseIfNeeded(): Promise<void>
  /**
   * Has to be called before each line is executed. If there is a breakpoint, waits until the user continues
   * the run.
   */
  beforeLine(place: Place, node: SavedNode, variables: Variables): Promise<void>
  /** Opens a form or the chat window, and returns what the user has entered. */
  ask(window: RunEventData): Promise<unknown>
  /** Runs a component and returns its output parameters. */
  runComponent(call: ComponentCall, caller: Place): Promise<unknown>
}
