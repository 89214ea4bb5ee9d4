import type { RobotDataSource } from '@/api/console/robots'
import { defineModal } from '@/ui'

export const executorRobotDetail = defineModal<{ robotId: string; version: number }>(
  () => import('./ExecutorRobotDetail.vue'),
)

export const designRobotDetail = defineModal<{ robotId: string; source: RobotDataSource }>(
  () => import('./DesignRobotDetail.vue'),
)
