import type { Page } from 'playwright'
import type { BatchColumn, BatchDefinition, CellAttribute } from '../../../../common/batch-protocol'
import { applyRulesAndFilters } from './apply-rules-and-filters'
import {
  alignColumnsByTerm,
  assignFieldsToEntries,
  readTextsAndLinks,
  getTableCells,
} from './in-page/elements'
import type { Target } from './pointing'
import { type Cells, countElements, findElementsByPath, getElementAt } from './web-elements'
import { findListPaths, type PlainPath, fillInVariables, type ReadValue } from './web-path'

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
 * Returns the elements that the path finds, one for each row, with gaps in rows without such an element. If
 * some cells of a table span several rows, the path alone would find cells of different columns. So in a
 * table, this function looks up the cells by row and column.
 */
export async function findColumnCells(page: Page, path: PlainPath, isTable = false): Promise<Cells> {
  const fields = await findElementsByPath(page, path)
  if (!(await countElements(fields))) return fields
  const lists = await Promise.all(findListPaths(path).map((list) => findElementsByPath(page, list)))
  const placed = await fields.evaluateHandle(assignFieldsToEntries, lists)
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

export const readColumn = async (page: Page, path: PlainPath, isTable?: boolean) =>
  readCells(await findColumnCells(page, path, isTable))

/**
 * Whether all columns were picked in the same definition list, which consists of terms (`dt`) and
 * descriptions (`dd`). This is false if a list on the page has a separate definition list in each of its
 * entries.
 */
function areFromDefinitionList(paths: PlainPath[]): boolean {
  const tags = paths.map((path) => findListPaths(path).at(-1)?.pathDirs.at(-1)?.tag ?? '')
  const isOneFrame = paths.every(({ iframeXpath }) => iframeXpath === paths[0]?.iframeXpath)
  return isOneFrame && tags.includes('dt') && tags.includes('dd') && tags.every((tag) => /^d[dt]$/.test(tag))
}

async function findColumns(page: Page, columns: BatchColumn[], read: ReadValue): Promise<Cells[]> {
  const paths = await Promise.all(columns.map((column) => fillInVariables(column, read)))
  const found = await Promise.all(paths.map((path, at) => findColumnCells(page, path, columns[at]?.isTable)))
  const [first, ...others] = found
  if (!first || !areFromDefinitionList(paths)) return found
  const beside = await first.evaluateHandle(alignColumnsByTerm, others)
  return Promise.all(found.map((_, at) => beside.evaluateHandle((all, column) => all[column] ?? [], at)))
}

/**
 * Returns the address of the web page from which the data is scraped. For a whole table, the address is
 * stored once. For similar elements, each column contains the address.
 */
export const getPageAddress = (batch: BatchDefinition, read: ReadValue) =>
  read((batch.produceType === 'table' ? batch : batch.values?.[0])?.url)

/**
 * Reads the columns from the web page, and applies their rules and filters. Returns undefined if the page
 * doesn't contain any of the rows yet.
 */
export async function scrapeColumns(
  page: Page,
  batch: BatchDefinition,
  read: ReadValue,
): Promise<BatchColumn[] | undefined> {
  const columns = batch.values ?? []
  if (batch.produceType === 'table') {
    const table = await getElementAt(await findElementsByPath(page, await fillInVariables(batch, read)), 0)
    const found = table ? await readTable(table) : []
    if (!found.some(({ value }) => value.length)) return undefined
    const cells = found.map(({ value }) => value.map((text) => ({ text })))
    return applyRulesAndFilters(columns, cells).map((kept, at) => ({
      ...columns[at],
      value: kept.map(({ text }) => text),
    }))
  }
  const found = await findColumns(page, columns, read)
  const cells = await Promise.all(found.map((one, at) => readCells(one, columns[at]?.value_type)))
  if (!cells.some(({ length }) => length)) return undefined
  return applyRulesAndFilters(columns, cells).map((value, at) => ({ ...columns[at], value }))
}
