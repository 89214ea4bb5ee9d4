import type { StoredTask, TriggerTask } from '@/api/console/tasks'
import { emptyPanes, storedPane, taskJsonOf } from './trigger-panes'

/** How the form holds each field of a task. Its type follows from here. */
export const formOf = (task: StoredTask) => ({
  taskId: task.taskId ?? '',
  name: task.name ?? '',
  robotInfoList: task.robotInfoVoList ?? [],
  taskType: task.taskType ?? 'manual',
  exceptional: task.exceptional ?? 'stop',
  taskEnable: !!task.enable,
  timeoutEnable: !!task.timeout,
  timeout: task.timeout || 0,
  queueEnable: !!task.queueEnable,
  retryNum: task.retryNum || undefined,
  ...emptyPanes(),
  ...storedPane(task),
})

export type TaskForm = ReturnType<typeof formOf>

export const emptyTaskForm = () => formOf({ enable: 1 })

/** How each field is sent. */
export const buildTaskRecord = (form: TaskForm, stored?: StoredTask | null): TriggerTask => ({
  taskId: form.taskId,
  name: form.name,
  robotInfoList: form.robotInfoList,
  taskJson: taskJsonOf(form, stored),
  taskType: form.taskType,
  exceptional: form.exceptional,
  // A manual task has no control that could enable it again.
  enable: form.taskEnable || form.taskType === 'manual' ? 1 : 0,
  // The box may have been emptied.
  timeout: (form.timeoutEnable && form.timeout) || 0,
  queueEnable: form.queueEnable ? 1 : 0,
  retryNum: form.retryNum ?? 0,
})
