/*
 * Turns an element on a web page into a path that can be kept, and finds elements again from such
 * a path. Both directions agree on how nested frames are written: the path holds one locator per
 * frame, outermost first, and the search enters the frames in that order. Lists of elements stay
 * in the browser behind handles, so they can be counted, indexed or highlighted there. Describing
 * an element also adds its pictures and its position on the screen.
 */
import type { ElementHandle, Frame, JSHandle, Page } from 'playwright'
import type { ElementData, Snapshots } from '../../../../common/picker-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { findElements, highlightElements, getElementAncestry } from './in-page/elements'
import type { Target } from './pointing'
import {
  INTO_FRAME,
  createXpathOrSelectorQuery,
  createXPathAndSelector,
  type PlainPath,
  createPathQuery,
  createPathSteps,
} from './web-path'

type Targets = JSHandle<Element[]>
/** One element for each row of a scraped column, or undefined if the row has no such element. */
export type Cells = JSHandle<(Element | undefined)[]>

export const WEB_ELEMENT = { app: 'Chromium', type: 'web', version: '1' }
export const NOT_FOUND = t('网页上找不到该元素', 'The element was not found on the page')

/**
 * Margin in CSS pixels that the `parent` picture adds on each side of the element.
 */
const SURROUNDINGS = 80
const FLASH_MS = 2000

export async function getFrameOfElement(target: Target): Promise<Frame> {
  const frame = await target.ownerFrame()
  if (!frame) throw new Failure(NOT_FOUND)
  return frame
}

const locate = async (target: ElementHandle) =>
  createXPathAndSelector(createPathSteps(await target.evaluate(getElementAncestry)))

export async function getElementPath(target: Target): Promise<PlainPath> {
  const frame = await getFrameOfElement(target)
  const frames: string[] = []
  // The main frame has no parent, so the loop ends there. It runs from the inside outward, and
  // `unshift` puts the outermost frame first.
  for (let inner = frame; inner.parentFrame(); inner = inner.parentFrame() ?? inner) {
    const { xpath, cssSelector } = await locate(await inner.frameElement())
    // The XPath is empty if the frame element is inside a shadow root, so the CSS selector takes
    // its place.
    frames.unshift(xpath || cssSelector)
  }
  const text = await target.evaluate(
    (element) => element.textContent.trim() || element.getAttribute('placeholder') || element.id,
  )
  const locators = await locate(target)
  // A path through a shadow root has no XPath, so `customization` makes the search use the CSS
  // selector. Other paths are matched step by step.
  return {
    ...locators,
    url: frame.page().url(),
    isFrame: frames.length > 0,
    iframeXpath: frames.join(INTO_FRAME),
    checkType: locators.shadowRoot ? 'customization' : 'visualization',
    matchTypes: [],
    tag: locators.pathDirs.at(-1)?.tag,
    text: text.replace(/\s+/g, ' ').slice(0, 30),
  }
}

/**
 * Takes screenshots of the element, and determines the positions of the element and of its browser window on
 * the screen.
 */
async function captureElement(target: Target) {
  const page = (await getFrameOfElement(target)).page()
  const box = (await target.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
  // The side borders of the window count as equally wide, and the rest of its extra height as
  // lying above the page. With an outer width of 1216 and an inner width of 1200, the page starts
  // 8 pixels from the left edge.
  const { scale, ...view } = await page.evaluate(() => ({
    x: screenX + (outerWidth - innerWidth) / 2,
    y: screenY + outerHeight - innerHeight,
    width: innerWidth,
    height: innerHeight,
    scale: devicePixelRatio,
  }))
  // Converts CSS pixels to device pixels. At a scale of 1.5, an x of 100 and a width of 50 become
  // 150 and a right edge of 225.
  const onScreen = ({ x, y, width, height }: typeof box) => {
    const pixels = (length: number) => Math.round(length * scale)
    return { x: pixels(x), y: pixels(y), right: pixels(x + width), bottom: pixels(y + height) }
  }
  async function picture(margin: number): Promise<string> {
    // The clip must stay inside the viewport. If x is 30, the width 100 and the margin 80, the
    // clip starts at 0 and is at most 210 wide.
    const [x, y] = [Math.max(0, box.x - margin), Math.max(0, box.y - margin)]
    const width = Math.min(view.width, box.x + box.width + margin) - x
    const height = Math.min(view.height, box.y + box.height + margin) - y
    if (width < 1 || height < 1) return ''
    const style = 'quorvix-picker { display: none }'
    return (await page.screenshot({ clip: { x, y, width, height }, style })).toString('base64')
  }
  const img: Snapshots = { self: await picture(0), parent: await picture(SURROUNDINGS) }
  return { img, rect: onScreen({ ...box, x: view.x + box.x, y: view.y + box.y }), win_rect: onScreen(view) }
}

export async function describeElement(target: Target): Promise<ElementData> {
  const path = await getElementPath(target)
  const { img, ...rectangles } = await captureElement(target)
  return { ...WEB_ELEMENT, picker_type: 'ELEMENT', path: { ...path, ...rectangles }, img }
}

export async function getElementAt(elementList: Targets, index: number): Promise<Target | undefined> {
  return (await elementList.evaluateHandle((elements, at) => elements[at], index)).asElement() ?? undefined
}

export const countElements = (elements: Targets): Promise<number> => elements.evaluate(({ length }) => length)

/** Returns the elements that the path currently finds on the web page. The list may be empty. */
export async function findElementsByPath(page: Page, path: PlainPath): Promise<Targets> {
  let frame = page.mainFrame()
  // Splitting an empty text would still give one locator, so `isFrame` decides whether there are
  // frames to enter.
  for (const locator of path.isFrame ? path.iframeXpath.split(INTO_FRAME) : []) {
    const holder = await getElementAt(
      await frame.evaluateHandle(findElements, createXpathOrSelectorQuery(locator)),
      0,
    )
    const inner = await holder?.contentFrame()
    // A missing frame gives an empty list, just like a missing element, so callers only need to
    // check the count.
    if (!inner) return page.evaluateHandle((): Element[] => [])
    frame = inner
  }
  return frame.evaluateHandle(findElements, createPathQuery(path))
}

/**
 * Highlights the elements for two seconds, and returns their number. Throws a Failure if there are no
 * elements.
 */
export async function highlightElementsBriefly(elements: Cells): Promise<number> {
  // Rows without an element are dropped, so the returned number can be smaller than the number of
  // rows.
  const targets = await elements.evaluateHandle((all) => all.flatMap((element) => element ?? []))
  const count = await countElements(targets)
  if (!count) throw new Failure(NOT_FOUND)
  await targets.evaluateHandle(highlightElements, FLASH_MS)
  return count
}
