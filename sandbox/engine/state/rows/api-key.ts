/**
 * A key with which other programs can run robots. The sandbox doesn't support this, so it only stores what
 * the list of keys shows.
 */
export interface ApiKey {
  workspaceId: string
  name: string
  shortened: string
  createTime: string
}

/** The user's key for an AI agent platform. */
export interface AgentKey {
  workspaceId: string
  name: string
  appId: string
  sealedKey: string
  sealedSecret: string
}
