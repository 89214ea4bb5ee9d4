import { TASK_TYPES } from '@/api/engine/triggers'

/** Their labels are message keys. */
export const taskTypeOptions = TASK_TYPES.map((value) => ({
  value,
  label: `taskTypeOption.${value}` as const,
}))
