import type {
  BatchCell,
  BatchColumn,
  BatchDefinition,
  BatchElementData,
  BatchPickPath,
  ProduceType,
} from '@common/batch-protocol'
import { isEqual, omit, omitBy } from 'es-toolkit'
import { plainText } from '@/automation/picking/element-path'
import { columnLetter } from '@/ui/spreadsheet/sheets'

/** What is being scraped. It is replaced, never changed. */
export interface Batch {
  type?: ProduceType
  /** Missing until something has been picked. */
  base?: Omit<BatchElementData, 'path'>
  /** The table as an element, when all of it is taken. Its `values` are those of the pick. */
  table?: BatchDefinition
  columns: readonly BatchColumn[]
  /** Picked before any data. Columns without headings of their own take them as they come. */
  headers?: readonly string[]
}

type Picked = BatchElementData<BatchPickPath>

/** Where a picked column goes: beside a column, or without a side in its place. */
export interface Place {
  index: number
  side?: 'left' | 'right'
}

export const emptyBatch: Batch = { columns: [] }

export const cellText = (cell?: BatchCell | string) => (typeof cell === 'object' ? cell?.text : cell) ?? ''

type Cells = NonNullable<BatchColumn['value']>

/** Those of a stored element: they are saved again, but the preview shows only what the page holds now. */
const storedCells = new WeakSet<Cells>()

export const shownCells = ({ value = [] }: BatchColumn): Cells => (storedCells.has(value) ? [] : value)

export const rowCountOf = (columns: readonly BatchColumn[]) =>
  Math.max(0, ...columns.map((column) => shownCells(column).length))

export const originOf = ({ app, type, version }: BatchDefinition) => ({ app, type, version })

/** Names the columns by their positions; those of a table keep the names that the engine knows them by. */
export function withColumns(batch: Batch, columns: readonly BatchColumn[]): Batch {
  const named = columns.map((column, index) => {
    const letters = columnLetter(index + 1)
    const own = batch.type === 'table' ? column : {}
    // The letters of its former place, which is this one or beside it, would soon name two columns.
    const isPlace = [index, index + 1, index + 2].some((place) => column.field === columnLetter(place))
    const title = isPlace && column.title === column.field ? undefined : column.title
    return {
      ...column,
      field: own.field || letters,
      dataIndex: own.dataIndex || letters,
      title: title || letters,
      colDataProcessConfig: column.colDataProcessConfig ?? [],
      colFilterConfig: column.colFilterConfig ?? [],
      filterConfig: column.filterConfig ?? [],
    }
  })
  return { ...batch, columns: named }
}

export const withColumnChanged = (batch: Batch, index: number, change: BatchColumn) =>
  withColumns(batch, batch.columns.with(index, { ...batch.columns[index], ...change }))

export function withHeaders(batch: Batch, texts: readonly string[]): Batch {
  const columns = batch.columns.length > 0 ? batch.columns : texts.map(() => ({}))
  return withColumns(
    batch,
    columns.map((column, index) => ({ ...column, title: texts[index] })),
  )
}

const underOwnTitles = (batch: Batch, columns: readonly BatchColumn[]) =>
  columns.map((column, index) => ({ ...column, title: batch.columns[index]?.title || column.title }))

/** The next page of a list may differ in its address only behind `?` or `#`. */
const pageOf = ({ tabUrl }: BatchDefinition) => tabUrl?.replace(/[?#].*/s, '')
const placeOf = (table: BatchDefinition) => [
  pageOf(table),
  ...[table.iframeXpath, table.xpath, table.cssSelector].map(plainText),
]
const headingsOf = ({ values = [] }: BatchDefinition) => values.map(({ title }) => title)

/** Another table may have taken the place of the former one. How a stored one was headed isn't known. */
const isSameTable = (table: BatchDefinition, former: BatchDefinition) =>
  isEqual(placeOf(table), placeOf(former)) &&
  (!former.values || isEqual(headingsOf(table), headingsOf(former)))

function titled(batch: Batch, table: BatchDefinition): readonly BatchColumn[] {
  const columns = table.values ?? []
  // Headers that were picked before any data are meant for it.
  const areMeant = batch.table ? isSameTable(table, batch.table) : !batch.base
  return areMeant ? underOwnTitles(batch, columns) : columns
}

export function withWholeTable(batch: Batch, { path, ...base }: Picked): Batch {
  const table: BatchDefinition = { ...path.tableData, ...originOf(base) }
  return withColumns({ type: 'table', base, table, columns: [] }, titled(batch, table))
}

export function withTableColumn({ path, ...base }: Picked): Batch {
  const first: BatchDefinition = path.tableColumnData?.values?.[0] ?? {}
  return withColumns({ type: 'similar', base, columns: [] }, [
    { ...omit(first, ['values']), ...originOf(base) },
  ])
}

/** Nothing when the column is from another page than the others, or than the table. */
export function withSimilarColumn(batch: Batch, { path, ...base }: Picked, place?: Place): Batch | undefined {
  const picked = { ...path.values?.[0], ...originOf(base) }
  const page = batch.columns[0]?.tabUrl ?? batch.table?.tabUrl
  if (page && page !== picked.tabUrl) return undefined
  // Those of a whole table have no elements of their own, and neither have bare headers.
  const columns = batch.type === 'similar' ? batch.columns : []

  const headers = batch.base ? batch.headers : batch.columns.map(({ title = '' }) => title)
  const placed = place
    ? columns.toSpliced(place.index + (place.side === 'right' ? 1 : 0), place.side ? 0 : 1, picked)
    : [...columns, { ...picked, title: picked.title || headers?.[columns.length] }]
  return withColumns({ type: 'similar', base, headers, columns: [] }, placed)
}

/** Which description belongs to which term shows only where the columns are read together. */
const hasTerms = ({ columns }: Batch) =>
  ['dt', 'dd'].every((tag) => columns.some(({ pathDirs }) => pathDirs?.some((step) => step.tag === tag)))

/** Whether the cells of a column depend on the other columns. */
export const isReadTogether = (batch: Batch) =>
  hasTerms(batch) || batch.columns.some(({ filterConfig }) => filterConfig?.length)

/** Takes over what the engine has read anew. */
export function withFetched(batch: Batch, fetched: BatchDefinition): Batch {
  const columns = fetched.values?.length
    ? fetched.values
    : batch.columns.map((column) => ({ ...column, value: [] }))
  if (fetched.produceType !== 'table') return withColumns(batch, columns)
  const table = { ...batch.table, ...omit(fetched, ['openSourcePage', 'values']) }
  return withColumns({ ...batch, type: 'table', table }, underOwnTitles(batch, columns))
}

export function storedBatch({ path, ...base }: BatchElementData): Batch {
  const type = path.produceType
  const table = type === 'table' ? { ...base, ...omit(path, ['values']) } : undefined
  const columns = path.values ?? []
  for (const { value } of columns) if (value) storedCells.add(value)
  return withColumns({ type, base, table, columns: [] }, columns)
}

/** They tell how a column was shown, and are the preview's own. */
const displayFields = ['slots', 'showOverflow', 'columnIndex', 'width']
const withoutDisplay = <Target extends BatchDefinition>(target: Target) =>
  omitBy(target, (_, field) => displayFields.includes(String(field)))

/** What the engine reads, for the preview as in a run. Nothing while there is nothing to scrape. */
export function elementDataOf({ type, base, table, columns }: Batch): BatchElementData | undefined {
  if (!base || columns.length === 0) return undefined
  const checkType = (table ?? columns[0])?.checkType ?? 'visualization'
  const definition = table && withoutDisplay(table)
  const values = columns.map(withoutDisplay)
  return { ...base, path: { checkType, matchTypes: [], ...definition, produceType: type, values } }
}
