/** A workflow of an agent platform that an atom may call. */
export interface AgentWorkflow {
  workspaceId: string
  name: string
  /** The key that opens it. */
  authId: number
  inputs: { name: string; fileType?: 'file' }[]
}
