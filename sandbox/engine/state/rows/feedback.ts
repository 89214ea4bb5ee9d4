/**
 * A user's message from a workspace; pictures are referenced by id, not embedded.
 */
export interface Feedback {
  workspaceId: string
  username: string
  categories: string
  description: string
  imageIds: string[]
  createTime: string
}
