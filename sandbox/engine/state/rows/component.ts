/** Makes the robot with the same id a component, which other robots use as an atom. */
export type Component = object

/** How a robot stands to a component. Without one, the component is on offer in its latest version. */
export interface ComponentUse {
  robotId: string
  componentId: string
  /** 0 while no atom of the robot holds on to a version. */
  version: number
  isBlocked: boolean
}
