/**
 * A file that a page has uploaded. Its content is in the folder for uploads, in a file named after the id.
 */
export interface Upload {
  workspaceId: string
  name: string
  mimeType: string
}
