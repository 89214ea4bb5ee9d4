import type { StoredTask, TriggerTask } from '@/api/console/tasks'
import { createEmptyTriggerForms, createTriggerForm, stringifyTriggerSettings } from './trigger-forms'

/** Converts a stored task to the values of the form in which the user edits the task. */
export const convertTaskToFormValues = (task: StoredTask) => ({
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
  ...createEmptyTriggerForms(),
  ...createTriggerForm(task),
})

export type TaskForm = ReturnType<typeof convertTaskToFormValues>

export const createEmptyTaskForm = (): TaskForm => convertTaskToFormValues({ enable: 1 })

/** Converts the values of the form to a task that can be saved. */
export const buildTaskRecord = (form: TaskForm, stored?: StoredTask | null): TriggerTask => ({
  taskId: form.taskId,
  name: form.name,
  robotInfoList: form.robotInfoList,
  taskJson: stringifyTriggerSettings(form, stored),
  taskType: form.taskType,
  exceptional: form.exceptional,
  // A task without a trigger, which only the user can start, is always enabled. The user interface has no
  // switch to enable it again.
  enable: form.taskEnable || form.taskType === 'manual' ? 1 : 0,
  // The time limit is empty if the user has cleared its input field. Save 0 in this case.
  timeout: (form.timeoutEnable && form.timeout) || 0,
  queueEnable: form.queueEnable ? 1 : 0,
  retryNum: form.retryNum ?? 0,
})
