export interface Sheet {
  name: string
  data: unknown[][]
}

/**
 * The data table of a robot: a spreadsheet that the robot can read and write. It's stored under the robot's
 * id.
 */
export interface DataTable {
  sheets: Sheet[]
}
