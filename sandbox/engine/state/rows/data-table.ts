export interface Sheet {
  name: string
  data: unknown[][]
}

/** The data table of the robot with the same id. */
export interface DataTable {
  sheets: Sheet[]
}
