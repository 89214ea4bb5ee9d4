export const MAIN_PROCESS = '主流程'

export interface Process {
  robotId: string
  name: string
  /** The flow of the process: a list of nodes as JSON text. */
  json: string
}
