import {
  deleteExecuteRobot,
  getExecuteRobotDeleteInfo,
  robotDesignDeleteRobot,
  robotDesignDeleteRobotRes,
} from '@/api/console/robots'
import { taskNotify } from '@/api/engine/triggers'
import { t } from '@/foundation/i18n/i18n'
import { confirmDelete, message } from '@/ui'
import { uniqBy } from 'es-toolkit'
import { h } from 'vue'
import DeleteWarning from './DeleteWarning.vue'

const requestsByList = {
  design: { ask: robotDesignDeleteRobotRes, remove: robotDesignDeleteRobot },
  execute: { ask: getExecuteRobotDeleteInfo, remove: deleteExecuteRobot },
}

/**
 * Deletes a robot after the user has confirmed this. The confirmation dialog also says what else will be
 * deleted. Resolves to whether the robot was deleted.
 */
export async function deleteRobot(list: keyof typeof requestsByList, robotId: string): Promise<boolean> {
  const { ask, remove } = requestsByList[list]
  const info = await ask({ robotId })
  if (!info) return false
  const { situation } = info
  const tasks = uniqBy(info.taskReferInfoList ?? [], ({ taskId }) => taskId)
  if (!(await confirmDelete(() => h(DeleteWarning, { kind: list, situation, tasks })))) return false
  await remove({ robotId: info.robotId, situation, taskIds: tasks.map(({ taskId }) => taskId).join(',') })
  if (tasks.length > 0) void taskNotify()
  void message.success(t('common.deleteSuccess'))
  return true
}
