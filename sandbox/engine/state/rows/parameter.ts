export const INPUT = 0
export const OUTPUT = 1

export interface Parameter {
  robotId: string
  /** Its process or module. */
  resourceId: string
  varName: string
  varDirection: typeof INPUT | typeof OUTPUT
  varType: string
  /** A list of pieces as JSON text, or a plain text. */
  varValue: string
  varDescribe: string
}
