import { post } from '../request'

/** A Python package that a robot needs. */
export interface Requirement {
  robotId: string
  id?: string
  packageName: string
  packageVersion: string
  mirror: string
  /** The output of the installer from earlier, failed attempts to install the package. */
  output?: string
}

export type PackageRecord = Omit<Requirement, 'robotId'> & { id: string }

export const getRequireList = (robot: { robotId: string }) =>
  post<PackageRecord[] | null>('/api/robot/require/list', robot)
export const addRequire = (requirement: Requirement) => post('/api/robot/require/add', requirement)
export const updateRequire = (requirement: Requirement) =>
  post('/api/robot/require/update', { ...requirement, projectId: requirement.robotId })
export const deleteRequire = (requirements: { robotId: string; idList: string[] }) =>
  post('/api/robot/require/delete', requirements)
