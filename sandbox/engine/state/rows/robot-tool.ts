/** Offers the robot with the same id to other programs. */
export interface RobotTool {
  name: string
  english_name: string
  description: string
  version: string
  /** 1 while it may be called. */
  status: number
  /** Their list as JSON text. */
  parameters: string
}
