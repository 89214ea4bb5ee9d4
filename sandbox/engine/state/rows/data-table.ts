export interface Sheet {
  name: string
  data: unknown[][]
}

/** A robot has one, under the robot's id. */
export interface DataTable {
  sheets: Sheet[]
}
