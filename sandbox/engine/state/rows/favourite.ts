/**
 * Marks one `atomKey` as a favourite of an account within one workspace.
 */
export interface Favourite {
  workspaceId: string
  accountId: string
  atomKey: string
}
