import type { Paged } from '@/foundation/transport/envelope'
import { get, resolveToPage, resolveToList, post, type PageQuery } from '../request'

export interface SharedVariable {
  id: string
  sharedVarName: string
  subVarList?: { varName: string; varType?: string }[]
}

export interface SharedFile {
  fileId: string
  fileName: string
  createTime: string
  updateTime: string
  creatorName: string
  phone: string
  deptName: string
  tagsNames?: string[]
}

export const robotSharedVarGet = () =>
  resolveToList(get<SharedVariable[] | null>('/api/robot/robot-shared-var/get-shared-var'))
export const robotSharedFilePage = (query: Partial<PageQuery> & { fileName?: string }) =>
  resolveToPage(post<Paged<SharedFile> | null>('/api/robot/robot-shared-file/page', query))
