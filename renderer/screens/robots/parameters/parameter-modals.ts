import type { ProcessParameter } from '@/api/console/params'
import { defineModal } from '@/ui'

export interface RobotConfigProps {
  robotId: string
  /**
   * With `EXECUTOR`, the dialog saves the values for the current user. With `CRONTAB`, the dialog saves
   * nothing, and the caller stores the returned values in a scheduled task.
   */
  mode?: 'EXECUTOR' | 'CRONTAB'
  /**
   * Identifies where the caller stores the values, for example `0 of task Daily` for the first robot of a
   * task. If the session expires, unsaved values are kept under this name. Empty if there is no unique name
   * yet.
   */
  place?: string
  /** The parameters of the robot, with the values that are stored in the scheduled task. */
  params?: ProcessParameter[]
}

/**
 * Lets the user edit the input values with which a robot runs. Resolves to all parameters of the robot,
 * including the outputs.
 */
export const robotConfigTaskModal = defineModal<RobotConfigProps, ProcessParameter[]>(
  () => import('./RobotConfigTaskModal.vue'),
)

export interface ToolRobot {
  robotId: string
  /** The version of the robot that is currently used for runs. Undefined if the version isn't known. */
  version?: number
}

export const mcpConfigModal = defineModal<{ record: ToolRobot }>(() => import('./McpConfigModal.vue'))
