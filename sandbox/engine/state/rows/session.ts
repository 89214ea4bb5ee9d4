/** The account that is signed in, and the workspace in which the user is working. */
export interface Session {
  accountId: string
  workspaceId: string
}
