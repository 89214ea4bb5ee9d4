/** What the user has set for a robot's runs from the executor, under the robot's id. */
export interface UserValues {
  /** By the parameter's name, so that they outlast a change of version. */
  values: { varName: string; varValue: string }[]
}
