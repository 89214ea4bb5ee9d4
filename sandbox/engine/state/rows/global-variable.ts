/**
 * A robot's variable, copied with its snapshots; the value is text whatever `varType` says.
 */
export interface GlobalVariable {
  robotId: string
  varName: string
  varType: string
  varValue: string
  varDescribe: string
}
