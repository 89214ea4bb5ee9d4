import { get } from '../request'

/** A workflow of an AI agent, which an atom can call. */
export interface AgentWorkflow {
  name: string
  flowId: string
  authId?: number
  /** Only an input that takes a file has a `fileType`. */
  inputs?: { name: string; fileType?: string }[]
}

export const getVeloraWorkflowList = async () =>
  (await get<{ records?: AgentWorkflow[] } | null>('/api/rpa-openapi/workflows/get-velora'))?.records ?? []
