/*
 * Turns a click on a web page into the definition of a table or list to scrape, and scrapes by
 * such a definition later. A click inside a `table` gives the column, and usually the whole table
 * as well. Elsewhere, the path of the clicked element is loosened at one depth after another, and
 * the variant that finds the most elements is taken as the list. Picked columns are flashed on the
 * page and returned together with their current values.
 */
import type { Page } from 'playwright'
import type { BatchColumn, BatchDefinition } from '../../../../common/batch-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { widenByPick } from './element-picks'
import type { GivenElement } from './given-element'
import { isShifting, readElements, tableCells } from './in-page/elements'
import { type Operation, takeElement, type Target } from './pointing'
import { cellsOf, readColumn, readTable, scrape, sourceOf } from './scraping'
import { countOf, findAll, flash, frameOf, NOT_FOUND, pathOf, WEB_ELEMENT } from './web-elements'
import {
  attributeOf,
  byClass,
  locatorsOf,
  pathAbove,
  type PlainPath,
  plainPath,
  type ReadValue,
  repeatedAt,
} from './web-path'

/**
 * `closest` also accepts the clicked element itself. `asElement` turns a handle that holds null
 * into a plain null, so callers can simply test the result.
 */
const tableAround = async (target: Target) =>
  (await target.evaluateHandle((element): Element | null => element.closest('table'))).asElement()

const repeated = (path: PlainPath, depth: number) => ({
  ...path,
  ...locatorsOf(repeatedAt(path.pathDirs, depth)),
})

/** Positions within an entry hold only where every entry has the same fields; classes tell them apart elsewhere. */
async function settledWithin(page: Page, path: PlainPath, listDepth: number): Promise<PlainPath> {
  // Work on a copy, because `path` still belongs to the caller. The loop goes from the outside
  // inwards, so each search for parents already uses the steps that were changed above it.
  const steps = [...path.pathDirs]
  for (let depth = listDepth + 1; depth < steps.length; depth++) {
    const step = steps[depth]!
    const [className, index] = ['class', 'index'].map((name) => attributeOf(step, name)?.value)
    // Without a class, nothing could replace the position, so the step stays as it is.
    if (!className) continue
    const parents = await findAll(page, pathAbove({ ...path, pathDirs: steps }, depth))
    const place = { tag: step.tag, className, index: Number(index) }
    if (await parents.evaluate(isShifting, place)) steps[depth] = byClass(step)
  }
  return { ...path, ...locatorsOf(steps) }
}

/** The list that an element belongs to is the one in which it repeats most often. */
async function listPathOf(page: Page, path: PlainPath, { below = 0, moreThan = 1 } = {}) {
  // A list must have more than `moreThan` elements, and depth 0 means that none was found. The
  // loop never tries depth 0, so the two can't be confused.
  let best = { path, depth: 0, count: moreThan }
  for (let depth = path.pathDirs.length - 1; depth > below; depth--) {
    const tried = repeated(path, depth)
    const count = await countOf(await findAll(page, tried))
    // Equal counts keep the deeper step, which was tried first: with 10 matches at depth 5 and 10
    // at depth 3, depth 5 wins.
    if (count > best.count) best = { path: tried, depth, count }
  }
  return best.depth ? settledWithin(page, best.path, best.depth) : undefined
}

async function columnOf(page: Page, path: PlainPath, details: BatchColumn = {}) {
  await flash(await cellsOf(page, path, details.isTable))
  return { ...path, ...details, tabUrl: page.url(), value: await readColumn(page, path, details.isTable) }
}

/** A cell of a layout table may hold a list that is longer than the table. */
async function listInCell(page: Page, target: Target, rowCount: number): Promise<PlainPath | undefined> {
  const path = await pathOf(target)
  const depth = path.pathDirs.findLastIndex(({ tag }) => /^(table|td|th)$/.test(tag))
  // If the innermost of these tags is the table itself, the click was not inside a cell.
  if (path.pathDirs[depth]?.tag === 'table') return undefined
  // The search stays below the cell, and the list must be longer than the table: in a table of 5
  // rows, it needs at least 6 entries.
  return listPathOf(page, path, { below: depth, moreThan: rowCount })
}

/** A click on a heading means the cells beneath it. */
async function tableColumnOf(page: Page, table: Target, target: Target) {
  const cells = await table.evaluateHandle(tableCells)
  const place = await cells.evaluateHandle(({ head, rows, plain }, picked) => {
    // Rows without the clicked element give -1. With -1, -1 and 2 the column is 2; if no row
    // contains it, the first column is used.
    const at = Math.max(0, ...[head, ...rows].map((row) => row.findIndex((cell) => cell.contains(picked))))
    return { title: head[at]?.textContent.trim() ?? '', cell: plain[at] ?? rows[0]?.[at] ?? picked }
  }, target)
  const list = await listInCell(page, target, await cells.evaluate(({ rows }) => rows.length))
  if (list) return columnOf(page, list)
  const path = await pathOf(await place.evaluateHandle(({ cell }) => cell))
  // The innermost row is the step to repeat, so that the path finds this column's cell in the
  // other rows too. Without a `tr`, the path is used unchanged.
  const rowDepth = path.pathDirs.findLastIndex(({ tag }) => tag === 'tr')
  const title = await place.evaluate((one) => one.title)
  return columnOf(page, rowDepth < 0 ? path : repeated(path, rowDepth), { title, isTable: true })
}

async function pickHeadings(operation: Operation): Promise<string[]> {
  const target = await takeElement(operation, t('表头中的一格', 'one of the headings'))
  const table = await tableAround(target)
  const titles = table ? (await readTable(table)).map(({ title }) => title) : []
  if (titles.some(Boolean)) return titles
  // If the table has no titles, or there is no table, the clicked element and its siblings serve
  // as headings.
  const row = await target.evaluateHandle((element) => [
    ...((element.closest('tr') ?? element.parentElement)?.children ?? []),
  ])
  return (await row.evaluate(readElements)).map(({ text }) => text)
}

async function pickPath(operation: Operation, { path: given }: GivenElement, read: ReadValue) {
  const similar = (column: BatchColumn): BatchDefinition => ({ produceType: 'similar', values: [column] })
  // `batchType` only selects the kind of pick, so it is kept out of the stored column.
  const { batchType, ...column } = given
  if (batchType === 'head') return pickHeadings(operation)
  // This case and the one above ask for their own click, so they must return before `takeElement`
  // below.
  if (batchType === 'similarAdd') {
    const { page, path } = await widenByPick(operation, await plainPath(column, read))
    const [shaped] = (await scrape(page, similar(path), read)) ?? []
    if (!shaped) throw new Failure(NOT_FOUND)
    return similar(shaped)
  }

  const target = await takeElement(operation, t('表格或列表中的一项', 'an entry of a table or a list'))
  const page = (await frameOf(target)).page()
  const table = await tableAround(target)
  if (!table) {
    const path = await pathOf(target)
    // If nothing repeats, the column consists of the clicked element alone.
    return similar(await columnOf(page, (await listPathOf(page, path)) ?? path))
  }
  const tableColumnData = similar(await tableColumnOf(page, table, target))
  // Beside columns that were picked one by one, it is one more column.
  if (batchType === 'similar') return tableColumnData
  const tableData = { ...(await pathOf(table)), tabUrl: page.url(), values: await readTable(table) }
  return { isTable: true, tableData, tableColumnData }
}

/**
 * For the type "head", `path` is a list of titles instead of a definition.
 */
export async function pickBatch(operation: Operation, given: GivenElement, read: ReadValue) {
  return { ...WEB_ELEMENT, picker_type: 'BATCH', path: await pickPath(operation, given, read) }
}

export async function fetchBatch({ browser }: Operation, { path }: GivenElement, read: ReadValue) {
  const { openSourcePage, ...batch } = path
  const source = await sourceOf(batch, read)
  // `tabAt` may find no tab, which is reported as a page that is not open.
  const page = await (openSourcePage ? browser.showAt(source) : browser.tabAt(source))
  if (!page) throw new Failure(t(`网页“${source}”没有打开`, `The page "${source}" is not open`))
  const values = await scrape(page, batch, read)
  // An empty array is truthy, so it is returned as a result and not reported as missing.
  if (!values) throw new Failure(NOT_FOUND)
  return { ...batch, values }
}
