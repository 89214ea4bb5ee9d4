import type { RequestOptions } from '@/foundation/transport/envelope'
import { noTimeout, post } from '../request'

export interface RunRequest {
  /** The id of the robot or reusable component to run. */
  project_id: string
  project_name: string
  /**
   * The id of the flow to run. `line` and `end_line` are the numbers of the first and the last action to run,
   * starting at 1. All three fields are only set for runs from the editor.
   */
  process_id?: string
  line?: number
  end_line?: number
  debug?: 'y'
  is_custom_component?: true
  /**
   * The list from which the user has started the robot. `recording_config` contains the settings of the
   * screen recording as JSON text. Both are only set for runs from a list.
   */
  exec_position?: string
  recording_config?: string
  open_virtual_desk?: boolean
  jwt: string
  hide_log_window: boolean
}

/**
 * Starts a robot. Resolves to the address of the WebSocket on which the engine reports the progress of the
 * run.
 */
export const runExecutor = async (run: RunRequest) =>
  (await post<{ addr: string }>('/scheduler/executor/run', run, noTimeout)).addr
export const stopExecutor = (run: { project_id: string }, options?: RequestOptions) =>
  post('/scheduler/executor/stop', run, options)
export const stopSchedulingTask = () => post('/scheduler/executor/stop_list', {})
export const getExecutorStatus = (options?: RequestOptions) =>
  post<{ running: boolean }>('/scheduler/executor/status', {}, options)

export interface TerminalOptions {
  /** Whether people can watch the desktop of this computer on the web site of the remote server. */
  start_watch: boolean
}

export const startSchedulingMode = (options: TerminalOptions) => post('/scheduler/terminal/start', options)
export const endSchedulingMode = () => post('/scheduler/terminal/end', {})
