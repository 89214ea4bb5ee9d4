/** A Python package that a robot needs. */
export interface Requirement {
  robotId: string
  packageName: string
  packageVersion: string
  mirror: string
}
