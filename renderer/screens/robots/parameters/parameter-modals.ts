import type { ProcessParameter } from '@/api/console/params'
import { defineModal } from '@/ui'

export interface RobotConfigProps {
  robotId: string
  /** `EXECUTOR` saves the values as the user's; with `CRONTAB` the caller keeps them. */
  mode?: 'EXECUTOR' | 'CRONTAB'
  /** Where the caller keeps them; empty where that can't be told from another place. */
  place?: string
  /** The values that a task holds so far. */
  params?: ProcessParameter[]
}

/** Answers all of the robot's parameters, the outputs too. */
export const robotConfigTaskModal = defineModal<RobotConfigProps, ProcessParameter[]>(
  () => import('./RobotConfigTaskModal.vue'),
)

export interface ToolRobot {
  robotId: string
  /** A robot from elsewhere may lack it. */
  version?: number
}

export const mcpConfigModal = defineModal<{ record: ToolRobot }>(() => import('./McpConfigModal.vue'))
