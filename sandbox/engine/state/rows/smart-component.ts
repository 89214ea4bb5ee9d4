/**
 * A version of the Python code that a language model has written for an action. The editor also stores other
 * properties, such as the chat, but the engine only needs these.
 */
export interface SmartVersion {
  version: number
  smartCode: string
  /** Name of the function in `smartCode` that the engine calls. Missing if the code contains no function. */
  src?: string
  inputList?: { key: string; types?: string; required?: boolean }[]
  outputList?: { key: string }[]
}

/**
 * A smart component: an action whose Python code was written by a language model. It belongs to one robot.
 */
export interface SmartComponent {
  robotId: string
  smartType: string
  versionList: SmartVersion[]
}
