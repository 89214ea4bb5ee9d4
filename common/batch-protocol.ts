import type { WebPath } from './picker-protocol'

export type ProcessType = 'ExtractNum' | 'Trim' | 'Replace' | 'Prefix' | 'Suffix' | 'FormatTime' | 'Regular'

/** "Replace" has pairs of `text` and `replaceText`, the other rules with a parameter one `val`. */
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
  /** Start and end for "time_between". */
  parameter: string | [string, string]
  /** The same in all conditions of a list. */
  filterAssociation?: 'and' | 'or'
}

export type CellAttribute = 'text' | 'href' | 'src'

export interface BatchCell {
  text: string
  attrs?: Record<string, string | undefined>
}

/** A table or a column, as an element of its page. Further fields are the engine's, and are carried along. */
export interface BatchTarget extends WebPath {
  app?: string
  type?: string
  version?: string | number
  /** The page on which it was picked. */
  tabUrl?: string
}

export interface BatchColumn extends BatchTarget {
  title?: string
  field?: string
  dataIndex?: string
  /** Texts in a whole table, cells among similar elements. */
  value?: (BatchCell | string)[]
  value_type?: CellAttribute
  isTable?: boolean
  colDataProcessConfig?: ColumnProcessRule[]
  /** Keeps the cells of this column that meet them. */
  colFilterConfig?: ColumnFilterCondition[]
  /** Keeps the rows whose cell in this column meets them. */
  filterConfig?: ColumnFilterCondition[]
}

export type ProduceType = 'table' | 'similar'

/** What is to be scraped; with its cells refreshed, also the answer to "GAIN". */
export interface BatchDefinition extends BatchTarget {
  produceType?: ProduceType
  values?: BatchColumn[]
  openSourcePage?: boolean
}

/** In a table the user has the choice between all of it and the picked column. */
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

/** The `path` of a header pick is the list of its texts. */
export type BatchPickAnswer = BatchElementData<BatchPickPath | string[]>
