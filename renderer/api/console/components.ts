import type { Paged } from '@/foundation/transport/envelope'
import { expectObject, get, resolveToPage, resolveToList, post, quiet, type PageQuery } from '../request'
import type { RobotPublishStatus } from './robots'

export interface ComponentRecord {
  componentId: string
  name: string
  updateTime: string
  transformStatus: RobotPublishStatus
  /** The newest published version of the reusable component, or 0 if it was never published. */
  version: number | string
  editEnable?: number
}

export interface ComponentVersionInfo {
  version: number
  createTime?: string
  updateLog?: string
}

interface ComponentInfo {
  name: string
  introduction?: string
  icon?: string
  latestVersion?: number
  creatorName?: string
  versionInfoList?: ComponentVersionInfo[]
  /** The version of the reusable component that the robot uses. */
  componentVersion?: number
}

/** A reusable component: a published flow that the open robot can use as an action. */
export interface EditingComponent {
  componentId: string
  name: string
  icon?: string
  /** The version of the reusable component that the open robot uses. */
  version?: number
  /** 1 if the open robot uses the newest version of the reusable component, otherwise 0. */
  isLatest: 0 | 1
}

export interface ComponentPublishForm {
  name: string
  introduction: string
  icon: string
  nextVersion: number
  updateLog?: string
}

type Component = { componentId: string }
type ComponentQuery = Partial<PageQuery> & { name: string; dataSource: 'create'; pageNum?: number }

export const componentPageList = (query: ComponentQuery) =>
  resolveToPage(post<Paged<ComponentRecord> | null>('/api/robot/component/page-list', query))
export const componentEditingList = (robot: { robotId: string }) =>
  resolveToList(
    post<EditingComponent[] | null>('/api/robot/component/editing/list', { ...robot, mode: 'EDIT_PAGE' }),
  )
export const componentCreateName = () => post<string>('/api/robot/component/create-name', null, quiet)
/** Resolves to true if another reusable component already has this name. */
export const componentCheckName = (component: Partial<Component> & { name: string }) =>
  post<boolean>('/api/robot/component/check-name', component, quiet)
export const componentCreate = (component: { componentName: string }) =>
  expectObject(get<{ robotId: string }>('/api/robot/component/create', component))
export const componentRename = (component: Component & { newName: string }) =>
  get('/api/robot/component/rename', component)
export const componentDelete = (component: Component) => get('/api/robot/component/delete', component)
export const componentCopyCreateName = (component: Component) =>
  get<string>('/api/robot/component/copy/create-name', component)
export const componentCopy = (component: Component & { name: string }) =>
  get('/api/robot/component/copy', component)
export const componentInfo = (component: Component) =>
  get<ComponentInfo>('/api/robot/component/info', component)
export const componentVersionNext = (component: Component) =>
  get<number>('/api/robot/component-version/next-version', component)
export const componentVersionCreate = (version: Component & ComponentPublishForm) =>
  post<boolean>('/api/robot/component-version/create', version)
