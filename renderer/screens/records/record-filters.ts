import type { TextKey } from '@/foundation/i18n/i18n'
import type { NormalTableFormItem } from '@/ui'
import { taskTypeOptions } from './task-type-options'

const days: NormalTableFormItem = { componentType: 'datePicker', bind: 'timeRange', class: 'w-60' }

const statusFilter = (bind: string, labels: Record<string, TextKey>): NormalTableFormItem => ({
  componentType: 'select',
  bind,
  placeholder: 'record.selectStatus',
  options: [
    { label: 'record.allStatus', value: '' },
    ...Object.entries(labels).map(([value, label]) => ({ label, value })),
  ],
})

export const robotRecordFilters: NormalTableFormItem[] = [
  { componentType: 'input', bind: 'robotName', placeholder: 'enterAppName' },
  days,
  statusFilter('result', {
    robotSuccess: 'common.success',
    robotFail: 'common.fail',
    robotCancel: 'common.cancel',
    robotExecute: 'common.robotExecute',
  }),
]

export const taskRecordFilters: NormalTableFormItem[] = [
  { componentType: 'input', bind: 'taskName', placeholder: 'taskNamePlaceholder' },
  days,
  statusFilter('status', {
    executing: 'common.executing',
    success: 'common.planCompleted',
    start_error: 'common.startFailed',
    exe_error: 'common.executionFailed',
    cancel: 'common.planAborted',
  }),
  {
    componentType: 'select',
    bind: 'taskType',
    placeholder: 'record.selectTriggerType',
    options: [{ label: 'record.allTriggerType', value: '' }, ...taskTypeOptions],
  },
]
