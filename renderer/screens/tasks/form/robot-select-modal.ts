import type { TaskRobotEntry } from '@/api/console/tasks'
import { defineModal } from '@/ui'

export const robotSelectModal = defineModal<void, TaskRobotEntry[]>(() => import('./RobotSelectModal.vue'))
