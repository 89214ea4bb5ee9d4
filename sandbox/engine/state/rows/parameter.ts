export const INPUT = 0
export const OUTPUT = 1

export interface Parameter {
  robotId: string
  /** Id of the flow or Python module that has this parameter. */
  resourceId: string
  varName: string
  varDirection: typeof INPUT | typeof OUTPUT
  varType: string
  /**
   * The default value of the parameter: plain text, or a list of texts, variables and Python expressions as
   * JSON text.
   */
  varValue: string
  varDescribe: string
}
