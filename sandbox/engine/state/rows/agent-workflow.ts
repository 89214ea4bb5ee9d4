/** A workflow on an external platform for AI agents. A robot can call it with an action of its flow. */
export interface AgentWorkflow {
  workspaceId: string
  name: string
  /** Id of the key that is needed to call the workflow. */
  authId: number
  inputs: { name: string; fileType?: 'file' }[]
}
