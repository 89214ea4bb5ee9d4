import type { RobotVersion } from './robot-version'

/** A version of another workspace's component, which came with a robot that calls it. */
export interface ObtainedComponent {
  workspaceId: string
  name: string
  source: RobotVersion
}
