import { get } from '../request'

/** A workflow of an AI agent. A robot can start such a workflow with an action. */
export interface AgentWorkflow {
  name: string
  flowId: string
  authId?: number
  /** The inputs of the AI workflow. `fileType` is only set if the input is a file. */
  inputs?: { name: string; fileType?: string }[]
}

export const getVeloraWorkflowList = async () =>
  (await get<{ records?: AgentWorkflow[] } | null>('/api/rpa-openapi/workflows/get-velora'))?.records ?? []
