import type { WebPath } from './picker-protocol'

export type ProcessType = 'ExtractNum' | 'Trim' | 'Replace' | 'Prefix' | 'Suffix' | 'FormatTime' | 'Regular'

/**
 * Parameter of a rule that changes the texts of scraped table cells. The rule "Replace" uses `text` and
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
  /**
   * The value with which a cell is compared. For the condition "time_between", the start and the end of the
   * period.
   */
  parameter: string | [string, string]
  /**
   * Whether a cell has to meet all conditions of the column (`and`) or only one of them (`or`). All
   * conditions of a column contain the same value here.
   */
  filterAssociation?: 'and' | 'or'
}

export type CellAttribute = 'text' | 'href' | 'src'

export interface BatchCell {
  text: string
  attrs?: Record<string, string | undefined>
}

/**
 * Describes where to find a table or a column on a web page, so that the engine can read its content. The
 * engine may add fields that aren't listed here. The client has to send these fields back unchanged.
 */
export interface BatchTarget extends WebPath {
  app?: string
  type?: string
  version?: string | number
  /** Address of the web page that contains the table or column. */
  tabUrl?: string
}

export interface BatchColumn extends BatchTarget {
  title?: string
  field?: string
  dataIndex?: string
  /**
   * The cells of the column. They are strings if the user has selected a whole table, and objects if the user
   * has selected single elements of a page.
   */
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
 * Describes which data the engine has to read from a web page. If the client requests the data (`GAIN`), the
 * engine returns the same object with the current cells.
 */
export interface BatchDefinition extends BatchTarget {
  produceType?: ProduceType
  values?: BatchColumn[]
  openSourcePage?: boolean
}

/**
 * What the user has selected on a web page in order to read its data. If this is a cell of a table, the
 * client asks whether to read the whole table (`tableData`) or only the column of the cell
 * (`tableColumnData`).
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
 * The engine's response after the user has selected data on a web page. If the user was asked to select only
 * the headings of a table, the field `path` of this response is the list of the headings.
 */
export type BatchPickAnswer = BatchElementData<BatchPickPath | string[]>
