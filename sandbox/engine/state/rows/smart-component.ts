/** The editor keeps more in a version, such as its conversation; this is what a run reads. */
export interface SmartVersion {
  version: number
  smartCode: string
  /** The function to call. */
  src?: string
  inputList?: { key: string; types?: string; required?: boolean }[]
  outputList?: { key: string }[]
}

/** Python code that stands in a robot's flow as one atom. */
export interface SmartComponent {
  robotId: string
  smartType: string
  versionList: SmartVersion[]
}
