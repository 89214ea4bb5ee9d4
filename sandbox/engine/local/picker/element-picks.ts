import type { Page } from 'playwright'
import type { ElementData } from '../../../../common/picker-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { GivenElement } from './given-element'
import { getTableCells } from './in-page/elements'
import { type Operation, letUserClickElement } from './pointing'
import { findColumnCells } from './scraping'
import {
  describeElement,
  findElementsByPath,
  highlightElementsBriefly,
  getFrameOfElement,
  getElementPath,
  getElementAt,
  WEB_ELEMENT,
} from './web-elements'
import {
  createXPathAndSelector,
  type PlainPath,
  fillInVariables,
  type ResolvePathValue,
  createCommonPath,
} from './web-path'

export const pickElement = async (operation: Operation) =>
  describeElement(await letUserClickElement(operation, t('要拾取的元素', 'the element you want')))

/**
 * The user has already selected one element. Asks the user to click a second, similar element, and returns a
 * path that finds both elements.
 */
export async function letUserSelectSecondElement(
  operation: Operation,
  firstPath: PlainPath,
): Promise<{ page: Page; path: PlainPath }> {
  const target = await letUserClickElement(
    operation,
    t('一个与它相似的元素', 'another element of the same kind'),
  )
  const other = await getElementPath(target)
  const steps =
    other.iframeXpath === firstPath.iframeXpath && createCommonPath(firstPath.pathDirs, other.pathDirs)
  if (!steps) throw new Failure(t('这两个元素不相似', 'These two elements are not alike'))
  return {
    page: (await getFrameOfElement(target)).page(),
    path: { ...firstPath, ...createXPathAndSelector(steps) },
  }
}

export async function letUserSelectSimilarElements(
  operation: Operation,
  firstElement: GivenElement,
  readValue: ResolvePathValue,
): Promise<ElementData> {
  const { page, path } = await letUserSelectSecondElement(
    operation,
    await fillInVariables(firstElement.path, readValue),
  )
  const similarCount = await highlightElementsBriefly(await findElementsByPath(page, path))
  return { ...WEB_ELEMENT, picker_type: 'SIMILAR', path: { ...path, similarCount } }
}

/**
 * Highlights the elements that a stored path finds on the web page, so that the user can check the path. If
 * the path leads to a table, and `columnIndex` is set, only this column is highlighted.
 */
export async function highlightElement(
  { browser }: Operation,
  given: GivenElement,
  readValue: ResolvePathValue,
) {
  const path = await fillInVariables(given.path, readValue)
  const page = await browser.showAt(path.url)
  const { columnIndex, isTable } = given.path
  if (isTable) return { count: await highlightElementsBriefly(await findColumnCells(page, path, isTable)) }
  const found = await findElementsByPath(page, path)
  const table = columnIndex && path.tag === 'table' && (await getElementAt(found, 0))
  if (!table) return { count: await highlightElementsBriefly(found) }
  const cells = await table.evaluateHandle(getTableCells)
  const column = await cells.evaluateHandle(
    ({ rows }, at) => rows.flatMap((row) => row[at] ?? []),
    columnIndex - 1,
  )
  return { count: await highlightElementsBriefly(column) }
}
