import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { GivenElement } from './given-element'
import { tableCells } from './in-page/elements'
import { type Operation, takeElement } from './pointing'
import { cellsOf } from './scraping'
import { describe, findAll, flash, frameOf, pathOf, targetAt, WEB_ELEMENT } from './web-elements'
import { locatorsOf, type PlainPath, plainPath, type ReadValue, widenedTo } from './web-path'

export const pickElement = async (operation: Operation) =>
  describe(await takeElement(operation, t('要拾取的元素', 'the element you want')))

/**
 * Asks the user to click a second element that is similar to the first one. Returns a path that finds both
 * elements.
 */
export async function widenByPick(operation: Operation, given: PlainPath) {
  const target = await takeElement(operation, t('一个与它相似的元素', 'another element of the same kind'))
  const other = await pathOf(target)
  const steps = other.iframeXpath === given.iframeXpath && widenedTo(given.pathDirs, other.pathDirs)
  if (!steps) throw new Failure(t('这两个元素不相似', 'These two elements are not alike'))
  return { page: (await frameOf(target)).page(), path: { ...given, ...locatorsOf(steps) } }
}

export async function pickSimilar(operation: Operation, given: GivenElement, read: ReadValue) {
  const { page, path } = await widenByPick(operation, await plainPath(given.path, read))
  const similarCount = await flash(await findAll(page, path))
  return { ...WEB_ELEMENT, picker_type: 'SIMILAR', path: { ...path, similarCount } }
}

/**
 * Highlights the elements that the path finds on the web page. If the path finds a table and the request
 * contains the number of a column, only this column is highlighted.
 */
export async function showElement({ browser }: Operation, given: GivenElement, read: ReadValue) {
  const path = await plainPath(given.path, read)
  const page = await browser.showAt(path.url)
  const { columnIndex, isTable } = given.path
  if (isTable) return { count: await flash(await cellsOf(page, path, isTable)) }
  const found = await findAll(page, path)
  const table = columnIndex && path.tag === 'table' && (await targetAt(found, 0))
  if (!table) return { count: await flash(found) }
  const cells = await table.evaluateHandle(tableCells)
  const column = await cells.evaluateHandle(
    ({ rows }, at) => rows.flatMap((row) => row[at] ?? []),
    columnIndex - 1,
  )
  return { count: await flash(column) }
}
