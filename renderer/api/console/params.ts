import { orNoRows, post, postQuery } from '../request'

/** The process or the Python module that a parameter belongs to. */
export interface ParameterScope {
  processId?: string
  moduleId?: string
}

export interface ProcessParameter extends ParameterScope {
  id: string
  robotId: string
  varName: string
  /** 0 is an input, 1 an output. */
  varDirection: 0 | 1
  varType: string
  varDescribe: string
  varValue: string
}

type ParameterQuery = ParameterScope & { robotId: string; mode?: string; robotVersion?: string | number }

export const paramAll = (query: ParameterQuery) =>
  orNoRows(post<ProcessParameter[] | null>('/api/robot/param/all', query))
/** Answers the new parameter's id. */
export const paramAdd = (parameter: Omit<ProcessParameter, 'id'>) =>
  post<string>('/api/robot/param/add', parameter)
export const paramUpdate = (parameter: ProcessParameter) => post('/api/robot/param/update', parameter)
export const paramDelete = (id: string) => postQuery('/api/robot/param/delete', { id })
/** The values that the user's runs of the published robot get. */
export const saveUserParams = (paramList: ProcessParameter[], mode: string, robotId: string) =>
  post('/api/robot/param/saveUserParam', { paramList, mode, robotId })
