/** A Python package in a robot's environment on this machine. */
export interface InstalledPackage {
  robotId: string
  name: string
  version: string
}
