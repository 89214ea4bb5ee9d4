import type { SchedulerEvent } from '../../../../common/engine-events'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Task } from '../../state/rows/task'

/**
 * Creates the event that announces the start of a task. The main window then displays a countdown, during
 * which the user can cancel the start.
 */
export const createCountDownEvent = ({ id, name }: Row<Task>, seconds: number): SchedulerEvent => ({
  type: 'crontab',
  msg: { task_name: name, task_id: id, count_down: seconds },
})

export const createMissingCountDownError = (): Failure =>
  new Failure(t('该任务没有待开始的运行', 'No start of this task is near'))
