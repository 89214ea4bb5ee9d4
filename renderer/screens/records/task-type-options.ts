import { TASK_TYPES } from '@/api/engine/triggers'

/**
 * The ways to start a task, such as a schedule or an incoming mail, as options of a select field. The labels
 * are translation keys.
 */
export const taskTypeOptions = TASK_TYPES.map((value) => ({
  value,
  label: `taskTypeOption.${value}` as const,
}))
