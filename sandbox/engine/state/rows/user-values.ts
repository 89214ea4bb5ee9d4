/** Parameter values that the user has set in the executor for the robot with the same id. */
export interface UserValues {
  /**
   * The values are stored by the parameter's name, so that they also apply to other versions of the robot.
   */
  values: { varName: string; varValue: string }[]
}
