import { resolveToList, post, postWithQuery } from '../request'

/** The flow or the Python module to which a parameter belongs. */
export interface ParameterScope {
  processId?: string
  moduleId?: string
}

export interface ProcessParameter extends ParameterScope {
  id: string
  robotId: string
  varName: string
  /** 0 for an input parameter, 1 for an output parameter. */
  varDirection: 0 | 1
  varType: string
  varDescribe: string
  varValue: string
}

type ParameterQuery = ParameterScope & { robotId: string; mode?: string; robotVersion?: string | number }

export const paramAll = (query: ParameterQuery) =>
  resolveToList(post<ProcessParameter[] | null>('/api/robot/param/all', query))
/** Adds a parameter, and resolves to the id of the new parameter. */
export const paramAdd = (parameter: Omit<ProcessParameter, 'id'>) =>
  post<string>('/api/robot/param/add', parameter)
export const paramUpdate = (parameter: ProcessParameter) => post('/api/robot/param/update', parameter)
export const paramDelete = (id: string) => postWithQuery('/api/robot/param/delete', { id })
/** Saves the parameter values with which the user wants to run a published robot. */
export const saveUserParams = (paramList: ProcessParameter[], mode: string, robotId: string) =>
  post('/api/robot/param/saveUserParam', { paramList, mode, robotId })
