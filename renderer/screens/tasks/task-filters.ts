import type { TaskType } from '@/api/engine/triggers'
import { taskTypeOptions } from '@/screens/records/task-type-options'
import { RIcon, type NormalTableFormItem } from '@/ui'
import { h } from 'vue'

/** By name and by trigger type. */
export const taskFilters = (leftOut?: TaskType): NormalTableFormItem[] => [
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
    options: [{ label: 'all', value: '' }, ...taskTypeOptions.filter(({ value }) => value !== leftOut)],
  },
]
