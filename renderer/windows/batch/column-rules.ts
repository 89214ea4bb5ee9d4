import type { BatchColumn, CellAttribute, ColumnProcessRule, ProcessType } from '@common/batch-protocol'
import { getDisplayedCells } from './batch'

export const plainRules = ['ExtractNum', 'Trim'] as const
export const rulesWithDialog = ['Replace', 'Prefix', 'Suffix', 'FormatTime', 'Regular'] as const
export type RuleWithDialog = (typeof rulesWithDialog)[number]

export const findColumnRule = ({ colDataProcessConfig }: BatchColumn, type: ProcessType) =>
  colDataProcessConfig?.find(({ processType }) => processType === type)

/**
 * Returns the rules by which the cells of a column are changed, with one rule added or replaced. There is at
 * most one rule of each type. A replaced rule keeps its position, because the order of the rules matters.
 */
export function setColumnRule(
  { colDataProcessConfig: rules = [] }: BatchColumn,
  rule: ColumnProcessRule,
): ColumnProcessRule[] {
  const index = rules.findIndex(({ processType }) => processType === rule.processType)
  return index < 0 ? [...rules, rule] : rules.with(index, rule)
}

const attributesOfCell = (cell: NonNullable<BatchColumn['value']>[number]) =>
  (typeof cell === 'object' && cell?.attrs) || {}

/** Returns which of the attributes `text`, `href` and `src` exist in at least one cell of the column. */
export const getExistingCellAttributes = (column: BatchColumn): CellAttribute[] =>
  (['text', 'href', 'src'] as const).filter((name) =>
    getDisplayedCells(column).some((cell) => name in attributesOfCell(cell)),
  )

export const displayCellAttribute = ({ value = [] }: BatchColumn, name: CellAttribute): BatchColumn => ({
  value_type: name,
  value: value.map((cell) =>
    typeof cell === 'object' ? { ...cell, text: attributesOfCell(cell)[name] ?? '' } : cell,
  ),
})
