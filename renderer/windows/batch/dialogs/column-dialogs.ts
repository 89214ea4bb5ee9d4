import type { BatchTarget, ColumnFilterCondition, RuleParameter } from '@common/batch-protocol'
import { defineModal } from '@/ui'
import type { RuleWithDialog } from '../column-rules'

// In the following dialogs, the user edits a value. Each dialog resolves to a new value, and doesn't change
// the object that was passed to it.

export const columnNameDialog = defineModal<{ title: string }, string>(() => import('./ColumnNameDialog.vue'))

export const elementDialog = defineModal<{ target: BatchTarget }, BatchTarget>(
  () => import('./ElementDialog.vue'),
)

export const conditionsDialog = defineModal<
  { title: string; conditions: ColumnFilterCondition[] },
  ColumnFilterCondition[]
>(() => import('./ConditionsDialog.vue'))

export const ruleDialog = defineModal<
  { type: RuleWithDialog; parameters?: RuleParameter[] },
  RuleParameter[]
>(() => import('./RuleDialog.vue'))
