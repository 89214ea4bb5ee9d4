/*
 * Defines two drawers that show the details of a robot. Their components are imported dynamically,
 * when a drawer needs them.
 */
import type { RobotDataSource } from '@/api/console/robots'
import { defineModal } from '@/ui'

export const executorRobotDrawer = defineModal<{ robotId: string; version: number }>(
  () => import('./ExecutorRobotDetail.vue'),
)

export const designRobotDrawer = defineModal<{ robotId: string; source: RobotDataSource }>(
  () => import('./DesignRobotDetail.vue'),
)
