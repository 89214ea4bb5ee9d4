import type { RequestOptions } from '@/foundation/transport/envelope'
import { noTimeout, post } from '../request'

export interface RunRequest {
  /** The robot, or the component. */
  project_id: string
  project_name: string
  /** From the editor: the process to run, and its first and last line, counted from 1. */
  process_id?: string
  line?: number
  end_line?: number
  debug?: 'y'
  is_custom_component?: true
  /** From a list: which one, and the user's settings for the screen recording as JSON text. */
  exec_position?: string
  recording_config?: string
  open_virtual_desk?: boolean
  jwt: string
  hide_log_window: boolean
}

/** Answers the address of the run's socket. */
export const runExecutor = async (run: RunRequest) =>
  (await post<{ addr: string }>('/scheduler/executor/run', run, noTimeout)).addr
export const stopExecutor = (run: { project_id: string }, options?: RequestOptions) =>
  post('/scheduler/executor/stop', run, options)
export const stopSchedulingTask = () => post('/scheduler/executor/stop_list', {})
export const getExecutorStatus = (options?: RequestOptions) =>
  post<{ running: boolean }>('/scheduler/executor/status', {}, options)

export interface TerminalOptions {
  /** Whether the console sees the desktop. */
  start_watch: boolean
}

export const startSchedulingMode = (options: TerminalOptions) => post('/scheduler/terminal/start', options)
export const endSchedulingMode = () => post('/scheduler/terminal/end', {})
