import type { Page } from 'playwright'
import type { BatchColumn, BatchDefinition, CellAttribute } from '../../../../common/batch-protocol'
import { shapeColumns } from './column-shaping'
import { placeInEntries, readElements, tableCells } from './in-page/elements'
import type { Target } from './pointing'
import { countOf, findAll, targetAt } from './web-elements'
import { listsOn, type PlainPath, plainPath, type ReadValue } from './web-path'

export async function readTable(table: Target): Promise<{ title: string; value: string[] }[]> {
  const cells = await table.evaluateHandle(tableCells)
  return cells.evaluate(({ head, rows }) => {
    const textOf = (cell?: Element) => (cell instanceof HTMLElement ? cell.innerText.trim() : '')
    const length = rows.reduce((widest, row) => Math.max(widest, row.length), head.length)
    return Array.from({ length }, (_, at) => ({
      title: textOf(head[at]),
      value: rows.map((row) => textOf(row[at])),
    }))
  })
}

export async function readColumn(page: Page, path: PlainPath, shown: CellAttribute = 'text') {
  const fields = await findAll(page, path)
  if (!(await countOf(fields))) return []
  const lists = await Promise.all(listsOn(path).map((list) => findAll(page, list)))
  const cells = await (await fields.evaluateHandle(placeInEntries, lists)).evaluate(readElements)
  return cells.map((attrs) => ({ text: attrs[shown] ?? '', attrs }))
}

/** A table has a path of its own, and its columns count by position; similar columns each have their path. */
export const sourceOf = (batch: BatchDefinition, read: ReadValue) =>
  read((batch.produceType === 'table' ? batch : batch.values?.[0])?.url)

/** The columns with what the page holds now, after their rules and filters. Nothing where the page lacks them. */
export async function scrape(
  page: Page,
  batch: BatchDefinition,
  read: ReadValue,
): Promise<BatchColumn[] | undefined> {
  const columns = batch.values ?? []
  if (batch.produceType === 'table') {
    const table = await targetAt(await findAll(page, await plainPath(batch, read)), 0)
    const found = table ? await readTable(table) : []
    if (!found.length) return undefined
    const cells = found.map(({ value }) => value.map((text) => ({ text })))
    return shapeColumns(columns, cells).map((kept, at) => ({
      ...columns[at],
      value: kept.map(({ text }) => text),
    }))
  }
  const cells = []
  for (const column of columns) {
    cells.push(await readColumn(page, await plainPath(column, read), column.value_type))
  }
  if (!cells.some(({ length }) => length)) return undefined
  return shapeColumns(columns, cells).map((value, at) => ({ ...columns[at], value }))
}
