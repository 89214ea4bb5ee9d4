import type { RequestOptions } from '@/foundation/transport/envelope'
import { expectObject, get, post, postWithQuery } from '../request'
import type { Copy } from './processes'

type Robot = { robotId: string }
type Module = Robot & { moduleId: string }

export const openModule = async (module: Module, options?: RequestOptions) =>
  (await post<{ moduleContent: string }>('/api/robot/module/open', { ...module, mode: 'EDIT_PAGE' }, options))
    .moduleContent
export const saveModule = (module: Module & { moduleContent: string }, options?: RequestOptions) =>
  post<boolean>('/api/robot/module/save', module, options)
export const getNewModuleName = (robot: Robot) => get<string>('/api/robot/module/newModuleName', robot)
export const createModule = async (module: Robot & { moduleName: string }) =>
  (await expectObject(post<{ moduleId: string }>('/api/robot/module/create', module))).moduleId
export const renameModule = (module: Module & { moduleName: string }) =>
  post('/api/robot/module/rename', module)
export const deleteModule = (moduleId: string) => get<boolean>('/api/robot/module/delete', { moduleId })
export const copyModule = ({ robotId, moduleId }: Module) =>
  expectObject(
    postWithQuery<Copy>('/api/robot/process/copy', { robotId, processId: moduleId, type: 'module' }),
  )
