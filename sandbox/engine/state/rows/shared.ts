/** A named group of values that all robots of a workspace can read. */
export interface SharedVariable {
  workspaceId: string
  name: string
  values: Record<string, string>
}

export interface SharedFile {
  workspaceId: string
  fileName: string
  content: string
  createTime: string
  updateTime: string
  creatorName: string
  phone: string
  deptName: string
  tagsNames: string[]
}
