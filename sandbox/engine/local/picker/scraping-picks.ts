import type { Page } from 'playwright'
import type { BatchColumn, BatchDefinition, BatchPickAnswer } from '../../../../common/batch-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { letUserSelectSecondElement } from './element-picks'
import type { GivenElement } from './given-element'
import { haveDifferentPositions, readTextsAndLinks, getTableCells } from './in-page/elements'
import { type Operation, letUserClickElement, type Target } from './pointing'
import { findColumnCells, readColumn, readTable, scrapeColumns, getScrapedPageAddress } from './scraping'
import {
  countElements,
  findElementsByPath,
  highlightElementsBriefly,
  getFrameOfElement,
  NOT_FOUND,
  getElementPath,
  WEB_ELEMENT,
} from './web-elements'
import {
  findAttribute,
  createClassOnlyStep,
  createXPathAndSelector,
  getPathBeforeStep,
  type PlainPath,
  fillInVariables,
  type ResolvePathValue,
  createPathToEveryListEntry,
} from './web-path'

const findTable = async (target: Target) =>
  (await target.evaluateHandle((element): Element | null => element.closest('table'))).asElement()

const repeated = (path: PlainPath, depth: number) => ({
  ...path,
  ...createXPathAndSelector(createPathToEveryListEntry(path.pathDirs, depth)),
})

/**
 * The path finds the same field, such as the price, in every entry of a list. Usually, it finds the field by
 * its position in the entry. If some entries lack another field, the positions differ. In this case, the
 * returned path finds the field by its CSS class instead.
 */
async function withStableFields(page: Page, path: PlainPath, listDepth: number): Promise<PlainPath> {
  const steps = [...path.pathDirs]
  for (let depth = listDepth + 1; depth < steps.length; depth++) {
    const step = steps[depth]!
    const [className, index] = ['class', 'index'].map((name) => findAttribute(step, name)?.value)
    if (!className) continue
    const parents = await findElementsByPath(page, getPathBeforeStep({ ...path, pathDirs: steps }, depth))
    const place = { tag: step.tag, className, index: Number(index) }
    if (await parents.evaluate(haveDifferentPositions, place)) steps[depth] = createClassOnlyStep(step)
  }
  return { ...path, ...createXPathAndSelector(steps) }
}

/**
 * Returns a path that finds the same element in every entry of a list. Any ancestor of the element could be
 * an entry of a list, so this function tries them all, and chooses the longest list.
 */
async function findListPath(page: Page, path: PlainPath, { below = 0, moreThan = 1 } = {}) {
  let best = { path, depth: 0, count: moreThan }
  for (let depth = path.pathDirs.length - 1; depth > below; depth--) {
    const tried = repeated(path, depth)
    const count = await countElements(await findElementsByPath(page, tried))
    if (count > best.count) best = { path: tried, depth, count }
  }
  return best.depth ? withStableFields(page, best.path, best.depth) : undefined
}

async function describeColumn(page: Page, path: PlainPath, details: BatchColumn = {}) {
  await highlightElementsBriefly(await findColumnCells(page, path, details.isTable))
  return { ...path, ...details, tabUrl: page.url(), value: await readColumn(page, path, details.isTable) }
}

/**
 * Some web pages use a table only for their layout, and one of its cells contains a whole list. If the user
 * has clicked such a list, and it has more entries than the table has rows, returns the path of the list.
 */
async function findListInCell(page: Page, target: Target, rowCount: number): Promise<PlainPath | undefined> {
  const path = await getElementPath(target)
  const depth = path.pathDirs.findLastIndex(({ tag }) => /^(table|td|th)$/.test(tag))
  if (path.pathDirs[depth]?.tag === 'table') return undefined
  return findListPath(page, path, { below: depth, moreThan: rowCount })
}

/**
 * Describes the table column in which the user has clicked an element. If the user has clicked a heading,
 * this is the column below the heading.
 */
async function describeTableColumn(page: Page, table: Target, target: Target) {
  const cells = await table.evaluateHandle(getTableCells)
  const place = await cells.evaluateHandle(({ head, rows, plain }, picked) => {
    const at = Math.max(0, ...[head, ...rows].map((row) => row.findIndex((cell) => cell.contains(picked))))
    return { title: head[at]?.textContent.trim() ?? '', cell: plain[at] ?? rows[0]?.[at] ?? picked }
  }, target)
  const list = await findListInCell(page, target, await cells.evaluate(({ rows }) => rows.length))
  if (list) return describeColumn(page, list)
  const path = await getElementPath(await place.evaluateHandle(({ cell }) => cell))
  const rowDepth = path.pathDirs.findLastIndex(({ tag }) => tag === 'tr')
  const title = await place.evaluate((one) => one.title)
  return describeColumn(page, rowDepth < 0 ? path : repeated(path, rowDepth), { title, isTable: true })
}

async function pickHeadings(operation: Operation): Promise<string[]> {
  const target = await letUserClickElement(operation, t('表头中的一格', 'one of the headings'))
  const table = await findTable(target)
  const titles = table ? (await readTable(table)).map(({ title }) => title) : []
  if (titles.some(Boolean)) return titles
  const row = await target.evaluateHandle((element) => [
    ...((element.closest('tr') ?? element.parentElement)?.children ?? []),
  ])
  return (await row.evaluate(readTextsAndLinks)).map(({ text }) => text)
}

async function pickData(operation: Operation, { path: given }: GivenElement, readValue: ResolvePathValue) {
  const similar = (column: BatchColumn): BatchDefinition => ({ produceType: 'similar', values: [column] })
  const { batchType, ...column } = given
  if (batchType === 'head') return pickHeadings(operation)
  if (batchType === 'similarAdd') {
    const { page, path } = await letUserSelectSecondElement(
      operation,
      await fillInVariables(column, readValue),
    )
    const [shaped] = (await scrapeColumns(page, similar(path), readValue)) ?? []
    if (!shaped) throw new Failure(NOT_FOUND)
    return similar(shaped)
  }

  const target = await letUserClickElement(
    operation,
    t('表格或列表中的一项', 'an entry of a table or a list'),
  )
  const page = (await getFrameOfElement(target)).page()
  const table = await findTable(target)
  if (!table) {
    const path = await getElementPath(target)
    return similar(await describeColumn(page, (await findListPath(page, path)) ?? path))
  }
  const tableColumnData = similar(await describeTableColumn(page, table, target))
  // If the user is adding a column to columns that were selected one by one, return only the column of the
  // clicked cell, not the whole table.
  if (batchType === 'similar') return tableColumnData
  const tableData = { ...(await getElementPath(table)), tabUrl: page.url(), values: await readTable(table) }
  return { isTable: true, tableData, tableColumnData }
}

export async function letUserSelectDataToScrape(
  operation: Operation,
  given: GivenElement,
  readValue: ResolvePathValue,
): Promise<BatchPickAnswer> {
  return { ...WEB_ELEMENT, picker_type: 'BATCH', path: await pickData(operation, given, readValue) }
}

export async function readScrapingData(
  { browser }: Operation,
  { path }: GivenElement,
  readValue: ResolvePathValue,
) {
  const { openSourcePage, ...batch } = path
  const source = await getScrapedPageAddress(batch, readValue)
  const page = await (openSourcePage ? browser.showAt(source) : browser.tabAt(source))
  if (!page) throw new Failure(t(`网页“${source}”没有打开`, `The page "${source}" is not open`))
  const values = await scrapeColumns(page, batch, readValue)
  if (!values) throw new Failure(NOT_FOUND)
  return { ...batch, values }
}
