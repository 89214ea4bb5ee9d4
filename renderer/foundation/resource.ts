import { getBaseUrl } from './env'
import type { ApiResponse, RequestOptions } from './envelope'
import { http_default } from './http'
import { sseClient } from './sse'

interface Robot {
  robotId: string
}
interface Process extends Robot {
  processId: string
}
interface Module extends Robot {
  moduleId: string
}
interface ElementGroup extends Robot {
  groupId: string
}
interface Element extends Robot {
  elementId: string
}
type ElementType = 'common' | 'cv'

/** A copied process or module. */
interface Copy {
  id: string
  name: string
}

export interface ProcessOrModule {
  resourceId: string
  name: string
  resourceCategory: 'process' | 'module'
}

export interface GlobalVariable extends Robot {
  /** Empty for a new one. */
  globalId: string
  varName: string
  varType: string
  varValue: string
  varDescribe: string
}

export interface Requirement extends Robot {
  id?: string
  packageName: string
  packageVersion: string
  mirror: string
}

export interface Sheet {
  name: string
  data: unknown[][]
  max_row: number
  max_column: number
}

export interface DataTable {
  sheets: Sheet[]
  active_sheet: string
}

export interface CellUpdate {
  sheet: string
  row: number
  col: number
  value: unknown
}

export interface DataTableEvent {
  /** `file_changed` or `file_deleted`. */
  event?: string
  data: unknown
}

const post = http_default.post.bind(http_default)
const postQuery = <Data>(path: string, query: object) => post<Data>(path, null, { params: query })
const dataOf = async <Data>(answer: Promise<ApiResponse<Data>>) => (await answer).data
const fieldOf = async <Data, Field extends keyof Data>(answer: Promise<ApiResponse<Data>>, field: Field) =>
  (await answer).data[field]

const noTimeout = { timeout: 0 }
const longTransfer = { timeout: 5_000_000 }
const quiet = { toast: false }

// Runs
/** Answers the address of the run's socket. */
export const runExecutor = (run: object) =>
  fieldOf(post<{ addr: string }>('/scheduler/executor/run', run, noTimeout), 'addr')
export const stopExecutor = (run: { project_id: string }) => post('/scheduler/executor/stop', run)

// Processes
export const saveProcess = (process: Process & { processJson: string }) =>
  post('/api/robot/process/save', process, { timeout: 10_000 })
export const getProcessJson = (process: Process) => post<string>('/api/robot/process/process-json', process)
export const getProcessModuleList = (robot: Robot) =>
  dataOf(post<ProcessOrModule[]>('/api/robot/module/processModuleList', robot))
export const getNewProcessName = (robot: Robot) => dataOf(post<string>('/api/robot/process/name', robot))
export const createProcess = (process: Robot & { processName: string }) =>
  fieldOf(post<{ processId: string }>('/api/robot/process/create', process), 'processId')
export const renameProcess = (process: Process & { processName: string }) =>
  post('/api/robot/process/rename', process)
export const deleteProcess = (process: Process & { processName: string }) =>
  dataOf(post<boolean>('/api/robot/process/delete', process))
export const copyProcess = (process: Process) =>
  dataOf(postQuery<Copy>('/api/robot/process/copy', { ...process, type: 'process' }))

// Python modules
export const openModule = (module: Module & { mode?: string }) => {
  module.mode ||= 'EDIT_PAGE'
  return fieldOf(post<{ moduleContent: string }>('/api/robot/module/open', module), 'moduleContent')
}
export const saveModule = (module: Module & { moduleContent: string }) =>
  dataOf(post('/api/robot/module/save', module))
export const getNewModuleName = (robot: Robot) =>
  dataOf(http_default.get<string>('/api/robot/module/newModuleName', robot))
export const createModule = (module: Robot & { moduleName: string }) =>
  fieldOf(post<{ moduleId: string }>('/api/robot/module/create', module), 'moduleId')
export const renameModule = (module: Module & { moduleName: string }) =>
  dataOf(post('/api/robot/module/rename', module))
export const deleteModule = (moduleId: string) =>
  dataOf(http_default.get('/api/robot/module/delete', { moduleId }))
export const copyModule = ({ robotId, moduleId }: Module) =>
  dataOf(postQuery<Copy>('/api/robot/process/copy', { robotId, processId: moduleId, type: 'module' }))

// Element groups and elements
export const createGroup = <Data>(group: Robot & { groupName: string; elementType: ElementType }) =>
  postQuery<Data>('/api/robot/group/create', group)
export const renameGroup = (group: ElementGroup & { groupName: string; elementType: ElementType }) =>
  post('/api/robot/group/rename', group)
export const deleteGroup = (group: ElementGroup) => postQuery('/api/robot/group/delete', group)
export const getAllElements = <Data>(query: Robot & { elementType: ElementType }) =>
  postQuery<Data>('/api/robot/element/all', query)
export const getElementDetail = <Data>(element: Element) =>
  postQuery<Data>('/api/robot/element/detail', element)
export const createElement = (element: object) =>
  post<{ elementId: string }>('/api/robot/element/create', element)
export const updateElement = (element: object) => post('/api/robot/element/update', element)
export const moveElement = (element: Element & { groupId: string }) =>
  postQuery('/api/robot/element/move', element)
export const deleteElement = (element: Element) => postQuery('/api/robot/element/delete', element)
export const createImageName = (robot: Robot) =>
  postQuery<string>('/api/robot/element/image/create-name', robot)
export const copyElement = <Data>(element: Element) => postQuery<Data>('/api/robot/element/copy', element)

// Global variables
export const createGlobal = (variable: GlobalVariable) => post('/api/robot/global/create', variable)
export const saveGlobal = (variable: GlobalVariable) => post('/api/robot/global/save', variable)
export const getAllGlobals = (robot: Robot) => postQuery<GlobalVariable[]>('/api/robot/global/all', robot)
export const deleteGlobal = (variable: Robot & { globalId: string }) =>
  post('/api/robot/global/delete', variable)

// Uploads; the answer is the file's id
const upload = (path: string) => (fields: { file: Blob }, options?: RequestOptions) =>
  dataOf(http_default.postFormData<string>(path, fields, { ...longTransfer, ...options }))
export const uploadFile = upload('/api/resource/file/upload')
export const uploadVideo = upload('/api/resource/file/upload-video')

// Python packages
export const getPackageVersion = ({ robotId, packageName }: Robot & { packageName: string }) =>
  post<{ version: string }>(
    '/scheduler/package/version',
    { project_id: robotId, package: packageName },
    noTimeout,
  )
export const addRequire = (requirement: Requirement) => post('/api/robot/require/add', requirement)
export const deleteRequire = (requirements: Robot & { idList: string[] }) =>
  post('/api/robot/require/delete', requirements)
export const updateRequire = (requirement: Requirement) => post('/api/robot/require/update', requirement)
export const getRequireList = (query: Robot) => post<Requirement[]>('/api/robot/require/list', query)

// Files of the engine's work folder, and its clipboard
export const readEngineFile = (path: string) =>
  http_default.postBlob('/scheduler/file/read', { path }, { ...quiet, ...longTransfer })
export const writeEngineFile = (file: { path: string; mode: string; content: string }) =>
  post('/scheduler/file/write', file, longTransfer)
export const engineClipboard = <Data>(request: object) => dataOf(post<Data>('/scheduler/clipboard', request))

// The robot's data table
const tableOf = (robotId: string) => ({ project_id: robotId, filename: 'data_table' })
export const openDataTable = (robotId: string) =>
  dataOf(post<DataTable>('/scheduler/datatable/open', tableOf(robotId), quiet))
export const updateDataTableCells = (robotId: string, updates: CellUpdate[]) =>
  dataOf(post('/scheduler/datatable/update-cells', { ...tableOf(robotId), updates }, quiet))
export const closeDataTable = (robotId: string) =>
  dataOf(post('/scheduler/datatable/close', tableOf(robotId), quiet))
export const deleteDataTable = (robotId: string) =>
  dataOf(post('/scheduler/datatable/delete', tableOf(robotId), quiet))

/** Follows the changes of a robot's data table; `onEnd` tells that none will come any more. */
export function subscribeDataTable(
  robotId: string,
  onChange?: (change: DataTableEvent) => void,
  onEnd?: () => void,
): AbortController {
  const url = `${getBaseUrl()}/scheduler/datatable/stream?project_id=${robotId}&filename=data_table`
  return sseClient.get(
    url,
    ({ event, data }) => {
      let change: unknown
      try {
        change = JSON.parse(data)
      } catch (error) {
        console.error('解析 SSE 数据失败:', error, data)
        return
      }
      onChange?.({ event, data: change })
    },
    onEnd,
    { onEnd },
  )
}
