/**
 * A version of a smart component. The editor also stores other properties, such as the chat, but a run only
 * needs these.
 */
export interface SmartVersion {
  version: number
  smartCode: string
  /** Name of the Python function that a run calls. */
  src?: string
  inputList?: { key: string; types?: string; required?: boolean }[]
  outputList?: { key: string }[]
}

/** An atom of a robot whose Python code was written by a language model. */
export interface SmartComponent {
  robotId: string
  smartType: string
  versionList: SmartVersion[]
}
