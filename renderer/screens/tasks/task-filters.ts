import type { TaskType } from '@/api/engine/triggers'
import { taskTypeOptions } from '@/screens/records/task-type-options'
import { RIcon, type NormalTableFormItem } from '@/ui'
import { h } from 'vue'

/**
 * Returns the filters above a list of tasks: the name and the kind of trigger. The parameter is a kind of
 * trigger that this list never contains.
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
