/**
 * The values that the user has set for a robot's parameters in the list of published robots. They are stored
 * under the robot's id.
 */
export interface UserValues {
  /**
   * Each value is stored with the name of its parameter, so that it also applies to later versions of the
   * robot.
   */
  values: { varName: string; varValue: string }[]
}
