export const INPUT = 0
export const OUTPUT = 1

export interface Parameter {
  robotId: string
  /** Id of the process or module that has this parameter. */
  resourceId: string
  varName: string
  varDirection: typeof INPUT | typeof OUTPUT
  varType: string
  /** The default value: plain text, or a list of pieces, such as texts and variables, as JSON text. */
  varValue: string
  varDescribe: string
}
