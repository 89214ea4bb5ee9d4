import type { Paged } from '@/foundation/transport/envelope'
import { asRecord, get, orEmptyPage, orNoRows, post, type PageQuery } from '../request'

/** Made by the user, or obtained from a team market. */
export type RobotDataSource = 'create' | 'market'
export type RobotPublishStatus = 'editing' | 'published' | 'shared' | 'locked'

export interface DesignRobotRecord {
  robotId: string
  robotName: string
  updateTime: string
  publishStatus: RobotPublishStatus
  /** The enabled one; 0 when there is none. */
  version: number
  latestVersion: number
  /** 0 when its source is closed to the user. */
  editEnable?: number
  applicationStatus?: 'pending' | 'rejected' | 'approved' | 'canceled'
  /** The avatar, in one text or in two fields. */
  iconUrl?: string
  icon?: string
  color?: string
}

export interface ExecuteRobotRecord {
  resourceId: string
  robotId: string
  robotName: string
  /** Only when it came from a market. */
  appId?: string
  updateTime: string
  /** The enabled one; 0 when there is none. */
  version: number
  sourceName: string
  /** 1 when a newer version can be pulled. */
  updateStatus?: number
  expiryDateStr?: string
  /** 0 when the user may no longer use it. */
  usePermission?: number
}

export interface TaskReferInfo {
  taskId: string
  taskName: string
  robotNames: string[]
  /** Where the robot in question stands among the names. */
  highIndex?: number[]
}

interface DeleteInfo {
  robotId: string
  /** 1: nothing else is affected; 2: it leaves the executor too; 3: tasks refer to it. */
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
  orEmptyPage(post<Paged<DesignRobotRecord> | null>('/api/robot/robot-design/design-list', query))
export const robotDesignCreateName = () => post<string>('/api/robot/robot-design/create-name')
export const robotDesignCreate = (robot: { name: string }) =>
  asRecord(post<Partial<Robot> | null>('/api/robot/robot-design/create', robot))
/** Fails when the name is taken. */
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
  orEmptyPage(post<Paged<ExecuteRobotRecord> | null>('/api/robot/robot-execute/execute-list', query))
export const getExecuteRobotDeleteInfo = (robot: Robot) =>
  get<DeleteInfo | null>('/api/robot/robot-execute/delete-robot-res', robot)
export const deleteExecuteRobot = (deletion: Deletion) =>
  post('/api/robot/robot-execute/delete-robot', deletion)
export const pullExecuteRobotUpdate = (robot: Robot) => post('/api/robot/robot-execute/update/pull', robot)
export const checkExecuteRobotUpdate = (query: UpdateQuery) =>
  orNoRows(post<UpdateCheck[] | null>('/api/robot/robot-execute/execute-update-check', query))

type ComponentUse = Robot & { componentId: string }

/** A component as the open robot uses it. */
interface UsedComponent {
  name: string
  icon?: string
  componentVersion: number
  latestVersion: number
}

const inEditor = <Data = void>(path: string, body: object) => post<Data>(path, { ...body, mode: 'EDIT_PAGE' })

/** A component as the open robot may take or leave it. */
export interface ManagedComponent {
  componentId: string
  name: string
  icon: string
  introduction: string
  version: number
  latestVersion: number
  isLatest: 0 | 1
  /** 0 while it is in the robot's palette. */
  blocked: number
}

export const getEditingComponentManageList = (robotId: string) =>
  orNoRows(
    post<ManagedComponent[] | null>('/api/robot/component/editing/manage-list', { robotId, version: 0 }),
  )
export const getEditingComponentInfo = (use: ComponentUse) =>
  inEditor<Omit<ManagedComponent, 'componentId' | 'icon' | 'blocked'>>(
    '/api/robot/component/editing/info',
    use,
  )
export const addComponentRobotBlock = (use: ComponentUse) =>
  inEditor('/api/robot/component-robot-block/add', use)
export const deleteComponentRobotBlock = (use: ComponentUse) =>
  inEditor('/api/robot/component-robot-block/delete', use)
export const updateComponentRobotUse = (use: ComponentUse & { componentVersion: number }) =>
  inEditor('/api/robot/component-robot-use/update', use)
export const addComponentRobotUse = (use: ComponentUse) => inEditor('/api/robot/component-robot-use/add', use)
export const deleteComponentRobotUse = (use: ComponentUse) =>
  inEditor('/api/robot/component-robot-use/delete', use)
export const editComponentRobotUse = (use: ComponentUse) =>
  inEditor<UsedComponent>('/api/robot/component-robot-use/edit', use)
