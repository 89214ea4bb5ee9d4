/** A key of the open API. The sandbox serves no such API, so it keeps only what the list shows. */
export interface ApiKey {
  workspaceId: string
  name: string
  shortened: string
  createTime: string
}

/** The user's access to an agent platform. */
export interface AgentKey {
  workspaceId: string
  name: string
  appId: string
  sealedKey: string
  sealedSecret: string
}
