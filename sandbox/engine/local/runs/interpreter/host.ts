import type { RunEventData } from '../../../../../common/run-protocol'
import type { Language } from '../../../base/language'
import type { RobotSnapshot } from '../../../state/rows/robot-snapshot'
import type { SavedNode } from '../../../state/saved-flow'
import type { State } from '../../../state/state'
import type { SandboxBrowser } from '../../picker/sandbox-browser'
import type { Python } from '../python'
import type { RunTable } from '../run-table'
import type { Variables } from './variables'

/** Where a run stands, in the words of its frames. */
export type Place = Pick<RunEventData, 'line' | 'line_id' | 'process' | 'process_id' | 'atomic'>

export interface ComponentCall {
  componentId: string
  version: number
  /** By parameter name. */
  inputs: Map<string, unknown>
}

/** What the atoms of a run reach outside their variables. */
export interface Host {
  /** That of the robot's workspace. */
  state: State
  language: Language
  /** Aborts when the run is stopped or over: whatever an atom has opened ends with it. */
  signal: AbortSignal
  table: RunTable
  python: Python
  browser: SandboxBrowser
  elements: RobotSnapshot['elements']
  smartComponents: RobotSnapshot['smartComponents']
  /** Passwords, which no line and no debugger shows. */
  secrets: Set<string>
  report(data: RunEventData): void
  /** Lets the server answer and the page catch up. Throws once the run is stopped. */
  pace(): Promise<void>
  /** Comes before each step; the debugger holds the run here. */
  reach(place: Place, node: SavedNode, variables: Variables): Promise<void>
  /** Opens a form or the chat window, and gives its answer. */
  ask(window: RunEventData): Promise<unknown>
  /** Gives the component's output parameters. */
  runComponent(call: ComponentCall, caller: Place): Promise<unknown>
}
