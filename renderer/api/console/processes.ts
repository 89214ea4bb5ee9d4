import { createRecordStreamOptions } from '@/foundation/transport/record-stream-options'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { expectObject, post, postWithQuery } from '../request'

export interface ProcessOrModule {
  resourceId: string
  name: string
  resourceCategory: 'process' | 'module'
}

/** The id and the name of the new copy of a flow or Python module. */
export interface Copy {
  id: string
  name: string
}

type Robot = { robotId: string }
type Process = Robot & { processId: string }

export const getProcessModuleList = (robot: Robot, options?: RequestOptions) =>
  post<ProcessOrModule[]>('/api/robot/module/processModuleList', robot, options)
export const getProcessJson = (
  process: Process,
  handleNodes?: (nodes: unknown[]) => Promise<void>,
  options?: RequestOptions,
) =>
  post<string | null | undefined>('/api/robot/process/process-json', process, {
    ...options,
    ...(handleNodes && createRecordStreamOptions(handleNodes)),
  })
export const saveProcess = (process: Process & { processJson: string }, options?: RequestOptions) =>
  post('/api/robot/process/save', process, { timeout: 10_000, ...options })
export const getNewProcessName = (robot: Robot) => post<string>('/api/robot/process/name', robot)
export const createProcess = async (process: Robot & { processName: string }) =>
  (await expectObject(post<{ processId: string }>('/api/robot/process/create', process))).processId
export const renameProcess = (process: Process & { processName: string }) =>
  post('/api/robot/process/rename', process)
export const deleteProcess = (process: Process & { processName: string }) =>
  post<boolean>('/api/robot/process/delete', process)
export const copyProcess = (process: Process) =>
  expectObject(postWithQuery<Copy>('/api/robot/process/copy', { ...process, type: 'process' }))
