import type { RobotVersion } from './robot-version'

/**
 * A component version that was copied from another workspace, together with a robot that uses the component.
 */
export interface ObtainedComponent {
  workspaceId: string
  name: string
  source: RobotVersion
}
