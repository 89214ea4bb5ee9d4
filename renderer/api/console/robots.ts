import type { Paged } from '@/foundation/transport/envelope'
import { expectObject, get, resolveToPage, resolveToList, post, type PageQuery } from '../request'

/** How the user has got the robot: by creating it, or as a copy of a shared robot from a team market. */
export type RobotDataSource = 'create' | 'market'
export type RobotPublishStatus = 'editing' | 'published' | 'shared' | 'locked'

export interface DesignRobotRecord {
  robotId: string
  robotName: string
  updateTime: string
  publishStatus: RobotPublishStatus
  /**
   * The enabled version, which is used when the user runs the published robot. 0 if no version is enabled.
   */
  version: number
  latestVersion: number
  /** 0 if the user isn't allowed to edit the robot. */
  editEnable?: number
  applicationStatus?: 'pending' | 'rejected' | 'approved' | 'canceled'
  /** The icon and the colour of the robot in one string. If `iconUrl` is missing, use `icon` and `color`. */
  iconUrl?: string
  icon?: string
  color?: string
}

export interface ExecuteRobotRecord {
  resourceId: string
  robotId: string
  robotName: string
  /** If this robot is a copy from a team market, the id of the shared robot there. */
  appId?: string
  updateTime: string
  /**
   * The enabled version, which is used when the user runs the published robot. 0 if no version is enabled.
   */
  version: number
  sourceName: string
  /** 1 if the robot can be updated to a newer version. */
  updateStatus?: number
  expiryDateStr?: string
  /** 0 if the user is no longer allowed to use the robot. */
  usePermission?: number
}

export interface TaskReferInfo {
  taskId: string
  taskName: string
  robotNames: string[]
  /**
   * The indexes in `robotNames` at which the name of the robot to delete appears, so that these names can be
   * highlighted.
   */
  highIndex?: number[]
}

interface DeleteInfo {
  robotId: string
  /**
   * What else changes if the user deletes the robot. 1: nothing. 2: the robot also disappears from the list
   * of published robots. 3: the robot is also removed from tasks.
   */
  situation: number
  taskReferInfoList?: TaskReferInfo[] | null
}

export interface UpdateQuery {
  marketId?: string
  appIdListStr: string
  robotIdListStr?: string
}

export interface UpdateCheck {
  appId: string
  robotId?: string
  updateStatus: number
}

type Robot = { robotId: string }
type Renaming = Robot & { newName: string }
type Deletion = Robot & { situation: number; taskIds: string }
export type RobotQuery = Partial<PageQuery> & { name: string; dataSource?: RobotDataSource }

export const robotDesignList = (query: RobotQuery) =>
  resolveToPage(post<Paged<DesignRobotRecord> | null>('/api/robot/robot-design/design-list', query))
export const robotDesignCreateName = () => post<string>('/api/robot/robot-design/create-name')
export const robotDesignCreate = (robot: { name: string }) =>
  expectObject(post<Partial<Robot> | null>('/api/robot/robot-design/create', robot))
/** Rejects if another robot already has this name. */
export const robotDesignNameDup = (robot: Renaming) => get('/api/robot/robot-design/design-name-dup', robot)
export const robotDesignRename = (robot: Renaming) => get('/api/robot/robot-design/rename', robot)
export const robotDesignCopy = (copy: Robot & { robotName: string }) =>
  get('/api/robot/robot-design/copy-design-robot', copy)
export const robotDesignDeleteRobotRes = (robot: Robot) =>
  get<DeleteInfo | null>('/api/robot/robot-design/delete-robot-res', robot)
export const robotDesignDeleteRobot = (deletion: Deletion) =>
  post('/api/robot/robot-design/delete-robot', deletion)
export const publishRobotLocal = (robot: Robot) =>
  post<{ path?: string } | null>('/api/robot/robot-design/publish-local', robot)

export const getExecuteRobotList = (query: RobotQuery) =>
  resolveToPage(post<Paged<ExecuteRobotRecord> | null>('/api/robot/robot-execute/execute-list', query))
export const getExecuteRobotDeleteInfo = (robot: Robot) =>
  get<DeleteInfo | null>('/api/robot/robot-execute/delete-robot-res', robot)
export const deleteExecuteRobot = (deletion: Deletion) =>
  post('/api/robot/robot-execute/delete-robot', deletion)
export const pullExecuteRobotUpdate = (robot: Robot) => post('/api/robot/robot-execute/update/pull', robot)
export const checkExecuteRobotUpdate = (query: UpdateQuery) =>
  resolveToList(post<UpdateCheck[] | null>('/api/robot/robot-execute/execute-update-check', query))

type ComponentUse = Robot & { componentId: string }

/** A reusable component that the open robot uses as an action. */
interface UsedComponent {
  name: string
  icon?: string
  componentVersion: number
  latestVersion: number
}

const postFromEditor = <Data = void>(path: string, body: object) =>
  post<Data>(path, { ...body, mode: 'EDIT_PAGE' })

/** A reusable component that the user can add to the palette of the open robot, or remove from it. */
export interface ManagedComponent {
  componentId: string
  name: string
  icon: string
  introduction: string
  version: number
  latestVersion: number
  isLatest: 0 | 1
  /** 1 if the user has removed the reusable component from the palette of the robot, otherwise 0. */
  blocked: number
}

export const getEditingComponentManageList = (robotId: string) =>
  resolveToList(
    post<ManagedComponent[] | null>('/api/robot/component/editing/manage-list', { robotId, version: 0 }),
  )
export const getEditingComponentInfo = (use: ComponentUse) =>
  postFromEditor<Omit<ManagedComponent, 'componentId' | 'icon' | 'blocked'>>(
    '/api/robot/component/editing/info',
    use,
  )
export const addComponentRobotBlock = (use: ComponentUse) =>
  postFromEditor('/api/robot/component-robot-block/add', use)
export const deleteComponentRobotBlock = (use: ComponentUse) =>
  postFromEditor('/api/robot/component-robot-block/delete', use)
export const updateComponentRobotUse = (use: ComponentUse & { componentVersion: number }) =>
  postFromEditor('/api/robot/component-robot-use/update', use)
export const addComponentRobotUse = (use: ComponentUse) =>
  postFromEditor('/api/robot/component-robot-use/add', use)
export const deleteComponentRobotUse = (use: ComponentUse) =>
  postFromEditor('/api/robot/component-robot-use/delete', use)
export const editComponentRobotUse = (use: ComponentUse) =>
  postFromEditor<UsedComponent>('/api/robot/component-robot-use/edit', use)
