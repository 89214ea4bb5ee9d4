export interface Robot {
  workspaceId: string
  name: string
}
