import type { RequestOptions } from '@/foundation/transport/envelope'
import { noTimeout, post } from '../request'

export interface RunRequest {
  /** The id of the robot or component to run. */
  project_id: string
  project_name: string
  /**
   * Only for runs from the editor: the id of the process to run. `line` and `end_line` are the first and the
   * last line to run, counted from 1.
   */
  process_id?: string
  line?: number
  end_line?: number
  debug?: 'y'
  is_custom_component?: true
  /**
   * Only for runs from a list of robots: the name of this list. `recording_config` contains the settings for
   * the screen recording as JSON text.
   */
  exec_position?: string
  recording_config?: string
  open_virtual_desk?: boolean
  jwt: string
  hide_log_window: boolean
}

/** Starts a run. Resolves to the address of the WebSocket on which the engine reports the run. */
export const runExecutor = async (run: RunRequest) =>
  (await post<{ addr: string }>('/scheduler/executor/run', run, noTimeout)).addr
export const stopExecutor = (run: { project_id: string }, options?: RequestOptions) =>
  post('/scheduler/executor/stop', run, options)
export const stopSchedulingTask = () => post('/scheduler/executor/stop_list', {})
export const getExecutorStatus = (options?: RequestOptions) =>
  post<{ running: boolean }>('/scheduler/executor/status', {}, options)

export interface TerminalOptions {
  /** Whether the desktop of this computer can be watched in the console. */
  start_watch: boolean
}

export const startSchedulingMode = (options: TerminalOptions) => post('/scheduler/terminal/start', options)
export const endSchedulingMode = () => post('/scheduler/terminal/end', {})
