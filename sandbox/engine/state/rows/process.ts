export const MAIN_PROCESS = '主流程'

/** A flow of a robot: the main flow or a sub-flow. */
export interface Process {
  robotId: string
  name: string
  /** The list of the flow's actions as JSON text. */
  json: string
}
