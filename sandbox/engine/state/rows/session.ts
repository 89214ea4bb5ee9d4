/** Who is signed in, and the workspace entered. */
export interface Session {
  accountId: string
  workspaceId: string
}
