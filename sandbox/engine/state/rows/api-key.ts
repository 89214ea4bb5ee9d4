/**
 * A key with which other programs can run robots. The sandbox doesn't offer this, so it only stores the
 * fields that the client displays in the list of keys.
 */
export interface ApiKey {
  workspaceId: string
  name: string
  shortened: string
  createTime: string
}

/** The user's key for an external platform for AI agents. */
export interface AgentKey {
  workspaceId: string
  name: string
  appId: string
  sealedKey: string
  sealedSecret: string
}
