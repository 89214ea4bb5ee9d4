/** The settings with which other programs can call the robot with the same id as a tool. */
export interface RobotTool {
  name: string
  english_name: string
  description: string
  version: string
  /** 1 if other programs may call the robot at the moment, otherwise 0. */
  status: number
  /** The list of the robot's parameters as JSON text. */
  parameters: string
}
