/*
 * Carries out the browser actions of a flow. `createBrowserAtom` wraps an action so that a stop
 * ends it at once and browser errors become a `Failure`. On top of it, `createElementAtom` first
 * searches for the chosen element until it appears or the time is over, and then hands it to the
 * action itself. Results go back to the flow through `step.set`. The loop over similar elements is
 * not wrapped, because it yields rounds instead of acting once.
 */
import { once } from 'node:events'
import { join } from 'node:path'
import { isJSON, noop } from 'es-toolkit'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { newId } from '../../../base/new-id'
import { Arguments } from '../../../http/arguments'
import { readTextsAndLinks } from '../../picker/in-page/elements'
import type { Target } from '../../picker/pointing'
import { getBrowserErrorReason } from '../../picker/sandbox-browser'
import { scrapeColumns, getScrapedPageAddress } from '../../picker/scraping'
import { countElements, findElementsByPath, getFrameOfElement, getElementAt } from '../../picker/web-elements'
import { fillInVariables } from '../../picker/web-path'
import { evaluateParameter } from '../interpreter/evaluate'
import type { AtomTable, Step } from '../interpreter/step'
import { toColumnValues } from './data-table'
import { readPathParameter } from './files'
import { clickAndWaitForTab, findChosenElement, openWebPage, findWebPage, retryUntilFound } from './web-pages'

/**
 * Defines a kind of action that works in the browser. If the user stops the run, the action ends immediately,
 * without waiting for the browser.
 */
function createBrowserAtom(work: (step: Step) => Promise<unknown>) {
  return {
    async act(step: Step): Promise<void> {
      const done = new AbortController()
      const stopped = once(step.host.signal, 'abort', { signal: done.signal }).catch(noop)
      try {
        // The race doesn't cancel `work`: after a stop, it continues in the background. That is
        // why longer actions check the signal again before they change something.
        await Promise.race([work(step), stopped])
      } catch (error) {
        throw error instanceof Failure ? error : new Failure(getBrowserErrorReason(error))
      } finally {
        // Removes the listener from the signal of the run. Otherwise, each browser action would
        // leave one behind. The rejection that this causes in `once` is ignored above.
        done.abort()
      }
      // `stopped` resolves without an error, so without this line a stopped action would look like
      // a successful one.
      step.host.signal.throwIfAborted()
    },
  }
}

/**
 * Prepares the search for the chosen element. The variables in its path are filled in once, so all
 * attempts look for the same path, while `look` and `count` query the page anew each time.
 */
async function createSearch(step: Step) {
  const element = await findChosenElement(step, 'element_data')
  const path = await fillInVariables(element.path, element.read)
  // An earlier click may still be opening the web page. So search for the page again in each attempt to find
  // the element.
  const page = () => findWebPage(step, path.url)
  async function look(): Promise<Target | undefined> {
    const target = await getElementAt(await findElementsByPath(await page(), path), element.index)
    // The element may not be loaded until the page is scrolled. Move down by one window height, so
    // that the next attempt sees more of the page.
    if (!target && path.matchTypes?.includes('scrollPosition')) {
      await (await page()).evaluate(() => scrollBy(0, innerHeight))
    }
    return target
  }
  return { ...element, look, count: async () => countElements(await findElementsByPath(await page(), path)) }
}

const createElementAtom = (
  work: (target: Target, step: Step, limit: { timeout: number }) => Promise<unknown>,
) =>
  createBrowserAtom(async (step) => {
    const { look, missing } = await createSearch(step)
    const target = await retryUntilFound(step, look)
    if (!target) throw missing
    // Playwright takes a timeout of 0 as no limit, so use at least one second. The search above
    // accepts 0 and then looks exactly once.
    const timeout = Math.max(1, await step.number('element_timeout', 10)) * 1000
    step.host.signal.throwIfAborted()
    await work(target, step, { timeout })
  })

async function contentOf(target: Target, step: Step): Promise<string> {
  const kind = step.stored('get_type')
  if (kind === 'getHtml') return target.evaluate(({ outerHTML }) => outerHTML)
  if (kind === 'getAttribute') return (await target.getAttribute(await step.text('attribute_name'))) ?? ''
  // `readTextsAndLinks` works on a list, so the element is wrapped in an array inside the page,
  // and the first result is taken.
  const [read] = await (await target.evaluateHandle((element) => [element])).evaluate(readTextsAndLinks)
  return (kind === 'getLink' ? (read?.href ?? read?.src) : read?.text) ?? ''
}

async function scriptParameters(step: Step): Promise<Map<string, unknown>> {
  const stored = step.stored('params')
  // The parameters are stored either as JSON text or as a list. An empty or absent setting means
  // no parameters.
  const rows = typeof stored === 'string' && isJSON(stored) ? JSON.parse(stored) : stored || []
  const parameters = new Map<string, unknown>()
  for (const row of new Arguments({ rows }).records('rows')) {
    parameters.set(row.text('varName'), await evaluateParameter(step.scope, row.value('varValue')))
  }
  return parameters
}

export const webAtoms: AtomTable = {
  'BrowserSoftware.browser_open': createBrowserAtom(async (step) => {
    const typed = (await step.text('url')).trim()
    if (!typed) throw new Failure(t('网址为空', 'The address is empty'))
    step.set('web_page', await openWebPage(step, typed.includes('://') ? typed : `https://${typed}`))
  }),
  'BrowserSoftware.browser_close': createBrowserAtom(async (step) => (await findWebPage(step)).close()),
  'BrowserElement.click': createElementAtom(async (target, step, limit) => {
    const clickType = step.stored('button_type')
    await clickAndWaitForTab((await getFrameOfElement(target)).page(), limit.timeout, () =>
      clickType === 'dbclick'
        ? target.dblclick(limit)
        : target.click({ ...limit, button: clickType === 'right' ? clickType : 'left' }),
    )
  }),
  'BrowserElement.input': createElementAtom(async (target, step, limit) => {
    const text = await step.text('fill_input')
    // A drop-down list can't be filled like a text field: Playwright's `fill` fails on it. Select
    // the option whose value or label is the text.
    if (await target.evaluate(({ localName }) => localName === 'select')) {
      return target.selectOption(text, limit)
    }
    // `fill` replaces the whole content, so to append, the current content has to be written again
    // in front of the new text.
    const before = step.stored('append') === true ? await contentOf(target, step) : ''
    return target.fill(before + text, limit)
  }),
  'BrowserElement.hover_over': createElementAtom((target, _, limit) => target.hover(limit)),
  'BrowserElement.element_operation': createElementAtom(async (target, step) =>
    step.set('content', await contentOf(target, step)),
  ),
  'BrowserElement.screenshot': createElementAtom(async (target, step, limit) => {
    const path = join(await readPathParameter(step, 'folder'), `${newId()}.png`)
    await target.screenshot({ ...limit, path })
    step.set('picture', path)
  }),
  'BrowserElement.wait_element': createBrowserAtom(async (step) => {
    const { look } = await createSearch(step)
    // An element that isn't found counts as invisible. So waiting for it to disappear also
    // succeeds if it is gone from the page.
    const isAsWanted = async () =>
      !!(await (await look())?.isVisible()) === (step.stored('ele_status') !== 'n')
    // If the time runs out, the action doesn't fail, but stores false.
    step.set('in_time', !!(await retryUntilFound(step, isAsWanted)))
  }),
  'BrowserElement.loop_similar': {
    async *rounds(step) {
      const { count, reference, missing } = await createSearch(step)
      // A count of 0 is falsy, so the search goes on until there is at least one element. The
      // total is then fixed: elements that appear during the loop get no round.
      const total = await retryUntilFound(step, count)
      if (!total) throw missing
      for (let position = 1; position <= total; position++) {
        step.set('position', position)
        // The position is stored with the reference to the element. `findChosenElement` reads it
        // and subtracts 1, so position 3 leads to index 2.
        yield step.set('similar', { ...reference, position })
      }
    },
  },
  'BrowserElement.data_batch': createBrowserAtom(async (step) => {
    const { path, read, missing } = await findChosenElement(step, 'batch_data')
    const source = await getScrapedPageAddress(path, read)
    const columns = await retryUntilFound(step, async () =>
      scrapeColumns(await findWebPage(step, source), path, read),
    )
    if (!columns) throw missing
    // If the run was stopped during the scraping, this keeps the abandoned work from still writing
    // to the data table.
    step.host.signal.throwIfAborted()
    const texts = columns.map(({ value = [] }) =>
      value.map((cell) => (typeof cell === 'string' ? cell : cell.text)),
    )
    // Columns can differ in length. The longest one sets the number of rows, and gaps become empty
    // texts: the columns [a, b] and [x] give the rows [a, x] and [b, ""].
    const length = Math.max(...texts.map((cells) => cells.length))
    const rows = Array.from({ length }, (_, row) => texts.map((cells) => cells[row] ?? ''))
    step.set('rows', rows)
    step.log(t(`已抓取 ${length} 行`, `Rows scraped: ${length}`)[step.host.language])
    if (step.stored('to_data_table') !== true) return
    // Add the new rows below the existing rows of the data table, so that a robot can collect data from
    // several web pages.
    const { table } = step.host
    const first = table.filledRows
    const typed = texts.map(toColumnValues)
    const cells = rows.map((_, row) => typed.map((column) => column[row] ?? null))
    // Only an empty table gets the titles as its first row. If 3 rows are filled, the new cells
    // start at row index 3, directly below them.
    const lines = first ? cells : [columns.map(({ title }) => title), ...cells]
    lines.forEach((line, row) => line.forEach((cell, column) => table.write(first + row, column, cell)))
  }),
  'BrowserScript.js_run': createBrowserAtom(async (step) => {
    const parameters = await scriptParameters(step)
    // The names become the parameters of a function, and the values are passed in the same order.
    // The line break before the closing brace matters: without it, a comment at the end of the
    // script would swallow the brace.
    const script = `async (${[...parameters.keys()].join()}) => {\n${await step.text('script')}\n}`
    const page = await findWebPage(step)
    step.set(
      'returned',
      (await page.evaluate(`(${script})(...${JSON.stringify([...parameters.values()])})`)) ?? '',
    )
  }),
}
