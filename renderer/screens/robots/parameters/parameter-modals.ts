import type { ProcessParameter } from '@/api/console/params'
import type { ExecuteRobotRecord } from '@/api/console/robots'
import { defineModal } from '@/ui'

export interface RobotConfigProps {
  robotId: string
  /** `EXECUTOR` saves the values as the user's; with `CRONTAB` the caller keeps them. */
  mode?: 'EXECUTOR' | 'CRONTAB'
  /** Where the caller keeps them. */
  place?: string
  /** The values that a task holds so far. */
  params?: ProcessParameter[]
}

/** Answers all of the robot's parameters, the outputs too. */
export const robotConfigTaskModal = defineModal<RobotConfigProps, ProcessParameter[]>(
  () => import('./RobotConfigTaskModal.vue'),
)

export const mcpConfigModal = defineModal<{ record: Pick<ExecuteRobotRecord, 'robotId' | 'version'> }>(
  () => import('./McpConfigModal.vue'),
)
