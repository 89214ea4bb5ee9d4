import type { WebPath } from './picker-protocol'

export type ProcessType = 'ExtractNum' | 'Trim' | 'Replace' | 'Prefix' | 'Suffix' | 'FormatTime' | 'Regular'

/**
 * Parameter of a rule that changes cell texts. "Replace" uses `text` and
 * `replaceText`, all other rules use `val`.
 */
export interface RuleParameter {
  val?: string
  text?: string
  replaceText?: string
}

export interface ColumnProcessRule {
  processType: ProcessType
  isEnable: 0 | 1
  parameters: RuleParameter[]
}

export interface ColumnFilterCondition {
  logical: string
  /** Value to compare with. For "time_between", the start and the end. */
  parameter: string | [string, string]
  /** How to combine the conditions of a list. All conditions in the same list have the same value. */
  filterAssociation?: 'and' | 'or'
}

export type CellAttribute = 'text' | 'href' | 'src'

export interface BatchCell {
  text: string
  attrs?: Record<string, string | undefined>
}

/**
 * A table or column to scrape, described as an element of its web page. The engine may add
 * more fields, which must be kept.
 */
export interface BatchTarget extends WebPath {
  app?: string
  type?: string
  version?: string | number
  /** Address of the web page on which the element was picked. */
  tabUrl?: string
}

export interface BatchColumn extends BatchTarget {
  title?: string
  field?: string
  dataIndex?: string
  /** The cells of the column: strings for a whole table, objects for similar elements. */
  value?: (BatchCell | string)[]
  value_type?: CellAttribute
  isTable?: boolean
  colDataProcessConfig?: ColumnProcessRule[]
  /** Cells of this column that don't meet these conditions become empty. */
  colFilterConfig?: ColumnFilterCondition[]
  /** Rows whose cell in this column doesn't meet these conditions are removed. */
  filterConfig?: ColumnFilterCondition[]
}

export type ProduceType = 'table' | 'similar'

/**
 * Describes which data to scrape. The engine answers a "GAIN" request in the same
 * format, with the current cells.
 */
export interface BatchDefinition extends BatchTarget {
  produceType?: ProduceType
  values?: BatchColumn[]
  openSourcePage?: boolean
}

/**
 * Result of picking data. If the user has picked a cell of a table, they can choose between the
 * whole table and the cell's column.
 */
export interface BatchPickPath extends BatchDefinition {
  isTable?: boolean
  tableData?: BatchDefinition
  tableColumnData?: BatchDefinition
}

export interface BatchElementData<Path = BatchDefinition> {
  app: string
  type: string
  version?: string | number
  picker_type?: string
  path: Path
}

/**
 * The engine's answer after the user has picked data. For picked headers, `path` is the list of their texts.
 */
export type BatchPickAnswer = BatchElementData<BatchPickPath | string[]>
