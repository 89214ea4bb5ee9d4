/** A workflow on an AI agent platform, which robots can call with an atom. */
export interface AgentWorkflow {
  workspaceId: string
  name: string
  /** Id of the key that is needed to call the workflow. */
  authId: number
  inputs: { name: string; fileType?: 'file' }[]
}
