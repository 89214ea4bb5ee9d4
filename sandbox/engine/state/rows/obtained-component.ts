import type { RobotVersion } from './robot-version'

/**
 * A version of a reusable component from another workspace. It was copied together with a shared robot that
 * uses the component.
 */
export interface ObtainedComponent {
  workspaceId: string
  name: string
  source: RobotVersion
}
