/**
 * If there is an entry with the id of a robot, this robot is a component: other robots can use it as an atom.
 */
export type Component = object

/**
 * The relation between a robot and a component. Without such an entry, the robot can use the latest version
 * of the component.
 */
export interface ComponentUse {
  robotId: string
  componentId: string
  /** The version that the robot uses, or 0 if the robot doesn't use the component at the moment. */
  version: number
  isBlocked: boolean
}
