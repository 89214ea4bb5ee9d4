/**
 * Marks a robot as a reusable component, which other robots can use as an action. The row contains nothing
 * but the id of this robot.
 */
export type Component = object

/**
 * Which version of a reusable component a robot uses. If nothing is stored for a robot and a component, the
 * robot can use the latest version.
 */
export interface ComponentUse {
  robotId: string
  componentId: string
  /**
   * The version of the component that the robot uses, or 0 if the robot doesn't use the component at the
   * moment.
   */
  version: number
  /** Whether the user has hidden the component in the editor of this robot. */
  isBlocked: boolean
}
