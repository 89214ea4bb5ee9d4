import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { GivenElement } from './given-element'
import { getTableCells } from './in-page/elements'
import { type Operation, letUserPickElement } from './pointing'
import { findColumnCells } from './scraping'
import {
  describeElement,
  findElementsByPath,
  highlightBriefly,
  getFrame,
  getElementPath,
  getElementAt,
  WEB_ELEMENT,
} from './web-elements'
import { createLocators, type PlainPath, fillInVariables, type ReadValue, combinePaths } from './web-path'

export const pickElement = async (operation: Operation) =>
  describeElement(await letUserPickElement(operation, t('要拾取的元素', 'the element you want')))

/**
 * Asks the user to click a second element that is similar to the first one. Returns a path that finds both
 * elements.
 */
export async function pickSecondElement(operation: Operation, given: PlainPath) {
  const target = await letUserPickElement(
    operation,
    t('一个与它相似的元素', 'another element of the same kind'),
  )
  const other = await getElementPath(target)
  const steps = other.iframeXpath === given.iframeXpath && combinePaths(given.pathDirs, other.pathDirs)
  if (!steps) throw new Failure(t('这两个元素不相似', 'These two elements are not alike'))
  return { page: (await getFrame(target)).page(), path: { ...given, ...createLocators(steps) } }
}

export async function pickSimilarElements(operation: Operation, given: GivenElement, read: ReadValue) {
  const { page, path } = await pickSecondElement(operation, await fillInVariables(given.path, read))
  const similarCount = await highlightBriefly(await findElementsByPath(page, path))
  return { ...WEB_ELEMENT, picker_type: 'SIMILAR', path: { ...path, similarCount } }
}

/**
 * Highlights the elements that the path finds on the web page. If the path finds a table and the request
 * contains the number of a column, only this column is highlighted.
 */
export async function highlightElement({ browser }: Operation, given: GivenElement, read: ReadValue) {
  const path = await fillInVariables(given.path, read)
  const page = await browser.showAt(path.url)
  const { columnIndex, isTable } = given.path
  if (isTable) return { count: await highlightBriefly(await findColumnCells(page, path, isTable)) }
  const found = await findElementsByPath(page, path)
  const table = columnIndex && path.tag === 'table' && (await getElementAt(found, 0))
  if (!table) return { count: await highlightBriefly(found) }
  const cells = await table.evaluateHandle(getTableCells)
  const column = await cells.evaluateHandle(
    ({ rows }, at) => rows.flatMap((row) => row[at] ?? []),
    columnIndex - 1,
  )
  return { count: await highlightBriefly(column) }
}
