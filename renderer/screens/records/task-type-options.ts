import { TASK_TYPES } from '@/api/engine/triggers'

/** The types of triggers as options of a select field. The labels are keys of translations. */
export const taskTypeOptions = TASK_TYPES.map((value) => ({
  value,
  label: `taskTypeOption.${value}` as const,
}))
