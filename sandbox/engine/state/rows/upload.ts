/** A file that a page has sent; its content lies in the upload folder under its id. */
export interface Upload {
  workspaceId: string
  name: string
  mimeType: string
}
