import { get } from '../request'

/** A workflow of an AI agent, which an atom can start. */
export interface AgentWorkflow {
  name: string
  flowId: string
  authId?: number
  /** The inputs of the workflow. `fileType` is only set if the input is a file. */
  inputs?: { name: string; fileType?: string }[]
}

export const getVeloraWorkflowList = async () =>
  (await get<{ records?: AgentWorkflow[] } | null>('/api/rpa-openapi/workflows/get-velora'))?.records ?? []
