import type { TaskType } from '@/api/engine/triggers'
import { taskTypeOptions } from '@/screens/records/task-type-options'
import { RIcon, type NormalTableFormItem } from '@/ui'
import { h } from 'vue'

/**
 * Returns the filters that are displayed above a list of tasks: by name and by kind of trigger. Tasks with
 * the trigger `excludedType` are never in this list, so the user can't filter by this kind.
 */
export const createTaskFilters = (excludedType?: TaskType): NormalTableFormItem[] => [
  {
    componentType: 'input',
    bind: 'name',
    placeholder: 'taskNamePlaceholder',
    prefix: h(RIcon, { name: 'search' }),
  },
  {
    componentType: 'select',
    bind: 'taskType',
    placeholder: 'taskTypePlaceholder',
    options: [{ label: 'all', value: '' }, ...taskTypeOptions.filter(({ value }) => value !== excludedType)],
  },
]
