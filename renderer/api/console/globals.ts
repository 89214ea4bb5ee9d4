import { post, postWithQuery } from '../request'

export interface GlobalVariable {
  robotId: string
  /** The id of the variable. Empty for a new variable. */
  globalId: string
  varName: string
  varType: string
  varValue: string
  varDescribe: string
}

export const getAllGlobals = (robot: { robotId: string }) =>
  postWithQuery<GlobalVariable[]>('/api/robot/global/all', robot)
export const createGlobal = (variable: GlobalVariable) => post('/api/robot/global/create', variable)
export const saveGlobal = (variable: GlobalVariable) => post('/api/robot/global/save', variable)
export const deleteGlobal = (variable: { robotId: string; globalId: string }) =>
  post('/api/robot/global/delete', variable)
