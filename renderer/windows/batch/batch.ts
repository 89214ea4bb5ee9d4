import type {
  BatchCell,
  BatchColumn,
  BatchDefinition,
  BatchElementData,
  BatchPickPath,
  ProduceType,
} from '@common/batch-protocol'
import { isEqual, omit, omitBy } from 'es-toolkit'
import { convertPathValueToText } from '@/automation/picking/element-path'
import { columnLetter } from '@/ui/spreadsheet/sheets'

/**
 * The table of data that the user collects from a web page. Objects of this type are never changed, only
 * replaced.
 */
export interface Batch {
  type?: ProduceType
  /**
   * General information about the selected element of the web page, without its path. Undefined until the
   * user has selected something.
   */
  base?: Omit<BatchElementData, 'path'>
  /**
   * Describes the HTML table on the web page if the user collects a whole table. Its `values` are the
   * original columns.
   */
  table?: BatchDefinition
  columns: readonly BatchColumn[]
  /**
   * Column titles that the user has selected on the web page before selecting any data. Columns without a
   * title of their own get these titles, in this order.
   */
  headers?: readonly string[]
}

type Picked = BatchElementData<BatchPickPath>

/**
 * Where to insert a new column: to the left or right of the column with this index. Without `side`, the new
 * column replaces this column.
 */
export interface ColumnPosition {
  index: number
  side?: 'left' | 'right'
}

export const emptyBatch: Batch = { columns: [] }

export const getScrapedText = (cell?: BatchCell | string): string =>
  (typeof cell === 'object' ? cell?.text : cell) ?? ''

type Cells = NonNullable<BatchColumn['value']>

/**
 * Cells that were already saved when the window was opened. They are saved again, but the preview doesn't
 * display them, because the web page may have changed.
 */
const storedCells = new WeakSet<Cells>()

export const getDisplayedCells = ({ value = [] }: BatchColumn): Cells => (storedCells.has(value) ? [] : value)

export const countRows = (columns: readonly BatchColumn[]): number =>
  Math.max(0, ...columns.map((column) => getDisplayedCells(column).length))

export const pickOriginFields = ({ app, type, version }: BatchDefinition) => ({ app, type, version })

/**
 * Replaces the columns of the collected data. Columns without a title are named A, B, C, … by their position.
 * The columns of a whole table keep their field names, because the engine needs them.
 */
export function replaceColumns(batch: Batch, columns: readonly BatchColumn[]): Batch {
  const namedColumns = columns.map((column, index) => {
    const letters = columnLetter(index + 1)
    const original = batch.type === 'table' ? column : {}
    // If the title is only the letter of the column's old position, create a new title. Otherwise two columns
    // could get the same letter after a column was inserted or deleted.
    const isOldLetter = [index, index + 1, index + 2].some((place) => column.field === columnLetter(place))
    const title = isOldLetter && column.title === column.field ? undefined : column.title
    return {
      ...column,
      field: original.field || letters,
      dataIndex: original.dataIndex || letters,
      title: title || letters,
      colDataProcessConfig: column.colDataProcessConfig ?? [],
      colFilterConfig: column.colFilterConfig ?? [],
      filterConfig: column.filterConfig ?? [],
    }
  })
  return { ...batch, columns: namedColumns }
}

export const changeColumn = (batch: Batch, index: number, changedFields: BatchColumn): Batch =>
  replaceColumns(batch, batch.columns.with(index, { ...batch.columns[index], ...changedFields }))

export function applyHeaders(batch: Batch, titles: readonly string[]): Batch {
  const columns = batch.columns.length > 0 ? batch.columns : titles.map(() => ({}))
  return replaceColumns(
    batch,
    columns.map((column, index) => ({ ...column, title: titles[index] })),
  )
}

const keepTitles = (batch: Batch, columns: readonly BatchColumn[]) =>
  columns.map((column, index) => ({ ...column, title: batch.columns[index]?.title || column.title }))

/**
 * Returns the address of the web page without its query and fragment. The pages of a long list often differ
 * only there.
 */
const getPageAddress = ({ tabUrl }: BatchDefinition) => tabUrl?.replace(/[?#].*/s, '')
const getTablePosition = (table: BatchDefinition) => [
  getPageAddress(table),
  ...[table.iframeXpath, table.xpath, table.cssSelector].map(convertPathValueToText),
]
const getHeadings = ({ values = [] }: BatchDefinition) => values.map(({ title }) => title)

/**
 * Returns whether the user has selected the same table again. The position isn't enough, because the web page
 * may now contain another table there. So the headings are compared, too, if they are known.
 */
const isSameTable = (table: BatchDefinition, previousTable: BatchDefinition) =>
  isEqual(getTablePosition(table), getTablePosition(previousTable)) &&
  (!previousTable.values || isEqual(getHeadings(table), getHeadings(previousTable)))

function getTitledColumns(batch: Batch, table: BatchDefinition): readonly BatchColumn[] {
  const columns = table.values ?? []
  // Keep the column titles if the user has selected the same table again, or has selected only titles so far.
  const isSameOrFirstTable = batch.table ? isSameTable(table, batch.table) : !batch.base
  return isSameOrFirstTable ? keepTitles(batch, columns) : columns
}

export function replaceByWholeTable(batch: Batch, { path, ...base }: Picked): Batch {
  const table: BatchDefinition = { ...path.tableData, ...pickOriginFields(base) }
  return replaceColumns({ type: 'table', base, table, columns: [] }, getTitledColumns(batch, table))
}

export function createBatchFromTableColumn({ path, ...base }: Picked): Batch {
  const first: BatchDefinition = path.tableColumnData?.values?.[0] ?? {}
  return replaceColumns({ type: 'similar', base, columns: [] }, [
    { ...omit(first, ['values']), ...pickOriginFields(base) },
  ])
}

/**
 * Adds a column that the user has selected on a web page. Returns undefined if the existing columns come from
 * another web page.
 */
export function addPickedColumn(
  batch: Batch,
  { path, ...base }: Picked,
  place?: ColumnPosition,
): Batch | undefined {
  const picked = { ...path.values?.[0], ...pickOriginFields(base) }
  const page = batch.columns[0]?.tabUrl ?? batch.table?.tabUrl
  if (page && page !== picked.tabUrl) return undefined
  // Keep the existing columns only if they were selected one by one. The columns of a whole table can't be
  // combined with a new column, because the engine can't find them separately.
  const columns = batch.type === 'similar' ? batch.columns : []

  const headers = batch.base ? batch.headers : batch.columns.map(({ title = '' }) => title)
  const placed = place
    ? columns.toSpliced(place.index + (place.side === 'right' ? 1 : 0), place.side ? 0 : 1, picked)
    : [...columns, { ...picked, title: picked.title || headers?.[columns.length] }]
  return replaceColumns({ type: 'similar', base, headers, columns: [] }, placed)
}

/**
 * Returns whether the columns contain the terms and the descriptions of an HTML definition list (`<dl>`). The
 * engine can only match them if it reads both columns together.
 */
const hasDefinitionList = ({ columns }: Batch) =>
  ['dt', 'dd'].every((tag) => columns.some(({ pathDirs }) => pathDirs?.some((step) => step.tag === tag)))

/**
 * Returns whether the cells of a column depend on other columns. In this case, all columns have to be read
 * again after a change.
 */
export const hasDependentColumns = (batch: Batch) =>
  hasDefinitionList(batch) || batch.columns.some(({ filterConfig }) => filterConfig?.length)

/** Returns the collected data with the cells that the engine has just read from the web page. */
export function applyFetchedData(batch: Batch, fetched: BatchDefinition): Batch {
  const columns = fetched.values?.length
    ? fetched.values
    : batch.columns.map((column) => ({ ...column, value: [] }))
  if (fetched.produceType !== 'table') return replaceColumns(batch, columns)
  const table = { ...batch.table, ...omit(fetched, ['openSourcePage', 'values']) }
  return replaceColumns({ ...batch, type: 'table', table }, keepTitles(batch, columns))
}

export function createBatchFromElement({ path, ...base }: BatchElementData): Batch {
  const type = path.produceType
  const table = type === 'table' ? { ...base, ...omit(path, ['values']) } : undefined
  const columns = path.values ?? []
  for (const { value } of columns) if (value) storedCells.add(value)
  return replaceColumns({ type, base, table, columns: [] }, columns)
}

/**
 * These fields only describe how a preview displays a column. They are neither saved nor sent to the engine.
 */
const displayFields = ['slots', 'showOverflow', 'columnIndex', 'width']
const removeDisplayFields = <Target extends BatchDefinition>(target: Target) =>
  omitBy(target, (_, field) => displayFields.includes(String(field)))

/**
 * Creates the description with which the engine finds the data on the web page, both for the preview and when
 * the robot runs. Returns undefined if the user hasn't selected any data yet.
 */
export function createElementData({ type, base, table, columns }: Batch): BatchElementData | undefined {
  if (!base || columns.length === 0) return undefined
  const checkType = (table ?? columns[0])?.checkType ?? 'visualization'
  const definition = table && removeDisplayFields(table)
  const values = columns.map(removeDisplayFields)
  return { ...base, path: { checkType, matchTypes: [], ...definition, produceType: type, values } }
}
