/**
 * A file that the client has uploaded to the server. Its content is stored in `uploadFolder`, in a file that
 * is named after the id of this row.
 */
export interface Upload {
  workspaceId: string
  name: string
  mimeType: string
}
