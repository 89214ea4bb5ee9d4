/** The signed-in account and its current workspace. */
export interface Session {
  accountId: string
  workspaceId: string
}
