import type { Page } from 'playwright'
import type {
  BatchCell,
  BatchColumn,
  BatchDefinition,
  CellAttribute,
} from '../../../../common/batch-protocol'
import { applyRulesAndFilters } from './apply-rules-and-filters'
import {
  alignDefinitionListColumns,
  findFieldOfEachEntry,
  readTextsAndLinks,
  getTableCells,
} from './in-page/elements'
import type { Target } from './pointing'
import { type Cells, countElements, findElementsByPath, getElementAt } from './web-elements'
import {
  getPathsOfSurroundingLists,
  type PlainPath,
  fillInVariables,
  type ResolvePathValue,
} from './web-path'

export async function readTable(table: Target): Promise<{ title: string; value: string[] }[]> {
  const cells = await table.evaluateHandle(getTableCells)
  return cells.evaluate(({ head, rows }) => {
    const textOf = (cell?: Element) => (cell instanceof HTMLElement ? cell.innerText.trim() : '')
    const length = rows.reduce((widest, row) => Math.max(widest, row.length), head.length)
    return Array.from({ length }, (_, at) => ({
      title: textOf(head[at]),
      value: rows.map((row) => textOf(row[at])),
    }))
  })
}

/**
 * Returns one element for each row of a scraped column, or undefined for rows without such an element. If a
 * table has merged cells, the path alone could find cells of other columns. So in a table, this function
 * finds the cells by their row and column.
 */
export async function findColumnCells(page: Page, columnPath: PlainPath, isTable = false): Promise<Cells> {
  const fields = await findElementsByPath(page, columnPath)
  if (!(await countElements(fields))) return fields
  const lists = await Promise.all(
    getPathsOfSurroundingLists(columnPath).map((list) => findElementsByPath(page, list)),
  )
  const placed = await fields.evaluateHandle(findFieldOfEachEntry, lists)
  const table = isTable && (await fields.evaluateHandle(([first]) => first?.closest('table'))).asElement()
  if (!table) return placed
  const cells = await table.evaluateHandle(getTableCells)
  return cells.evaluateHandle(({ rows, plain }, found) => {
    const [column, ...others] = plain.flatMap((cell, at) => (found.includes(cell) ? at : []))
    if (column === undefined || others.length) return found
    return rows.filter((row) => row.some(({ localName }) => localName === 'td')).map((row) => row[column])
  }, placed)
}

async function readCells(cells: Cells, attribute: CellAttribute = 'text') {
  const read = await cells.evaluate(readTextsAndLinks)
  return read.map((attrs) => ({ text: attrs[attribute] ?? '', attrs }))
}

export const readColumn = async (
  page: Page,
  columnPath: PlainPath,
  isTable?: boolean,
): Promise<BatchCell[]> => readCells(await findColumnCells(page, columnPath, isTable))

/**
 * Whether all columns were selected in the same definition list (`<dl>`), which consists of terms (`<dt>`)
 * and descriptions (`<dd>`). This is false if the page has a list in which each entry contains a definition
 * list of its own.
 */
function areFromDefinitionList(paths: PlainPath[]): boolean {
  const tags = paths.map((path) => getPathsOfSurroundingLists(path).at(-1)?.pathDirs.at(-1)?.tag ?? '')
  const isOneFrame = paths.every(({ iframeXpath }) => iframeXpath === paths[0]?.iframeXpath)
  return isOneFrame && tags.includes('dt') && tags.includes('dd') && tags.every((tag) => /^d[dt]$/.test(tag))
}

async function findColumns(
  page: Page,
  columns: BatchColumn[],
  readValue: ResolvePathValue,
): Promise<Cells[]> {
  const paths = await Promise.all(columns.map((column) => fillInVariables(column, readValue)))
  const found = await Promise.all(paths.map((path, at) => findColumnCells(page, path, columns[at]?.isTable)))
  const [first, ...others] = found
  if (!first || !areFromDefinitionList(paths)) return found
  const beside = await first.evaluateHandle(alignDefinitionListColumns, others)
  return Promise.all(found.map((_, at) => beside.evaluateHandle((all, column) => all[column] ?? [], at)))
}

/**
 * Returns the address of the web page from which the data is scraped. If the user has selected a whole table,
 * `batch` contains the address. Otherwise, each column contains the address.
 */
export const getScrapedPageAddress = (
  batch: BatchDefinition,
  readValue: ResolvePathValue,
): string | Promise<string> => readValue((batch.produceType === 'table' ? batch : batch.values?.[0])?.url)

/**
 * Reads the columns from the web page, and applies the user's rules and filters. Returns undefined if the
 * page doesn't contain any rows yet.
 */
export async function scrapeColumns(
  page: Page,
  batch: BatchDefinition,
  readValue: ResolvePathValue,
): Promise<BatchColumn[] | undefined> {
  const columns = batch.values ?? []
  if (batch.produceType === 'table') {
    const table = await getElementAt(
      await findElementsByPath(page, await fillInVariables(batch, readValue)),
      0,
    )
    const found = table ? await readTable(table) : []
    if (!found.some(({ value }) => value.length)) return undefined
    const cells = found.map(({ value }) => value.map((text) => ({ text })))
    return applyRulesAndFilters(columns, cells).map((kept, at) => ({
      ...columns[at],
      value: kept.map(({ text }) => text),
    }))
  }
  const found = await findColumns(page, columns, readValue)
  const cells = await Promise.all(found.map((one, at) => readCells(one, columns[at]?.value_type)))
  if (!cells.some(({ length }) => length)) return undefined
  return applyRulesAndFilters(columns, cells).map((value, at) => ({ ...columns[at], value }))
}
