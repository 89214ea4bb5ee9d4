/**
 * Describes a robot as a tool that other programs can call. This description is stored under the robot's id.
 */
export interface RobotTool {
  name: string
  english_name: string
  description: string
  version: string
  /** 1 if other programs may call the robot at the moment, 0 if they may not. */
  status: number
  /** The list of the robot's parameters as JSON text. */
  parameters: string
}
