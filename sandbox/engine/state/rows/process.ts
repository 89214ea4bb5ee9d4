export const MAIN_PROCESS = '主流程'

export interface Process {
  robotId: string
  name: string
  /** The list of its atoms as JSON text. */
  json: string
}
