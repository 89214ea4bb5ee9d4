import { memoize } from 'es-toolkit'
import type { JSHandle, Locator, Page } from 'playwright'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { node, print, variable } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

const LONG = 10_000
const ROW = '.flow-row'
/**
 * Selector for rows that can be edited. While a long flow is being loaded, its rows are locked with the
 * attribute `inert`.
 */
const EDITABLE_ROW = `${ROW}:not([inert] *)`

/** Returns ten actions, which include a loop and a condition, like a typical flow. */
const createTenAtoms = (number: number) => [
  node('Data.set_variable', { value: number, variable: `amount_${number}` }),
  print(`Order ${number}`),
  node('Data.calculate', { left: variable(`amount_${number}`), right: 1.13, number: `total_${number}` }),
  node('Code.ForStep', { start: 1, end: 3, index: `item_${number}` }),
  node('Code.If', { args1: variable(`total_${number}`), args2: 100 }),
  print('Too much: ', variable(`total_${number}`)),
  node('Code.IfEnd'),
  node('DataTable.write_cell', { row: variable(`item_${number}`), value: variable(`total_${number}`) }),
  node('Code.ForEnd'),
  node('Common.wait', { seconds: 1 }),
]

const createAtoms = (actionCount: number) =>
  Array.from({ length: actionCount / 10 }, (_, number) => createTenAtoms(number)).flat()

/** Stores a new robot with this many actions, and opens the list of robots in a new window. */
async function listWith(actionCount: number, purpose: string, flow = createAtoms(actionCount)) {
  const stored = await signInDemoAccount()
  const name = `${purpose} ${actionCount} atoms`
  await storeRobot(clientOf((await startSharedClient()).port), name, flow)
  const page = await openWindow({ ...stored, i18nextLng: 'en-US' })
  await page.goto('index.html#/designer')
  const entry = page.getByRole('row', { name })
  return {
    page,
    /**
     * Opens the robot, and waits until all rows of the flow are loaded. Resolves to the time until the page
     * contained an element that matches the selector `awaited`.
     */
    async open(awaited = ROW): Promise<number> {
      const open = () => entry.dblclick({ position: { x: 250, y: 20 } })
      const time = await timeToChange(entry, 'dblclick', open, awaited)
      await page.locator(`[inert] ${ROW}`).first().waitFor({ state: 'detached' })
      return time
    },
    async leave(): Promise<void> {
      await page.getByRole('button', { name: 'Go back' }).click()
      await entry.waitFor()
    },
  }
}

/**
 * Calls `act`, which triggers an event of this type, for example a click. Measures the time from this event
 * until the elements with the selector `watched` display another text.
 */
async function timeToChange(near: Locator, type: string, act: () => Promise<unknown>, watched = ROW) {
  await near.waitFor()
  const watch = await near.page().evaluateHandle(
    async ([type, watched]) => {
      await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 500 }))
      const read = () => [...document.querySelectorAll(watched)].map((element) => element.textContent).join()
      async function follow(): Promise<number> {
        const event = await new Promise<Event>((resolve) =>
          addEventListener(type, resolve, { capture: true, once: true }),
        )
        for (let isShown = false; !isShown;) {
          await new Promise(requestAnimationFrame)
          isShown = read() !== before
          // Wait until the browser has drawn the frame, which it does before it starts the next task. The
          // high priority makes this task the next one. Otherwise, tasks of the browser's debugging tools
          // might come first.
          await scheduler.postTask(() => {}, { priority: 'user-blocking' })
          if (performance.now() - event.timeStamp > 20_000) throw new Error(`Nothing came of ${type}.`)
        }
        return performance.now() - event.timeStamp
      }
      const before = read()
      return { time: follow() }
    },
    [type, watched] as const,
  )
  await act()
  const time = await watch.evaluate(({ time }) => time)
  await watch.dispose()
  return time
}

/**
 * Opens the list of robots in a window in which the editor was already used. Otherwise, the time for loading
 * the editor's code would hide the difference between long and short flows.
 */
const usedList = memoize(async (actionCount: number) => {
  const list = await listWith(actionCount, 'Opening')
  await list.open()
  await list.leave()
  return list
})

async function timeToOpen(atoms: number, awaited: string): Promise<number> {
  const { open, leave } = await usedList(atoms)
  const time = await open(awaited)
  await leave()
  return time
}

const openingTo = (what: string, awaited: string, limit: number): Benchmark => ({
  name: `long flow: opening 10,000 atoms ${what}, against 20`,
  limit,
  measure: () => timeToOpen(LONG, awaited),
  baseline: () => timeToOpen(20, awaited),
})

export const opening = openingTo('to the first rows', ROW, 1.5)
export const openingToEdit = openingTo('until they can be edited', EDITABLE_ROW, 2.5)

const editorWith = memoize(async (atoms: number) => {
  const { page, open } = await listWith(atoms, 'Editing')
  await open()
  await page.getByRole('textbox', { name: 'Search atoms' }).fill('Write to log')
  await page.locator('b').getByText('Write to log').waitFor()
  return page
})

const rowOf = (page: Page, index: number) => page.locator(ROW).nth(index)
const onRow = { position: { x: 110, y: 16 } }
const undo = (page: Page) => timeToChange(rowOf(page, 0), 'click', () => page.getByLabel('Undo').click())

/**
 * Measures how long it takes to insert an action. Like the next functions, this function undoes its change
 * afterwards, so that the flow is the same for the next measurement.
 */
async function timeToInsert(page: Page): Promise<number> {
  await rowOf(page, 0).click(onRow)
  const atom = page.locator('b').getByText('Write to log')
  const time = await timeToChange(atom, 'dblclick', () => atom.dblclick())
  await undo(page)
  return time
}

async function timesToDelete(page: Page) {
  await rowOf(page, 1).click(onRow)
  const removal = await timeToChange(rowOf(page, 1), 'keydown', () => page.keyboard.press('Delete'))
  return { removal, undo: await undo(page) }
}

async function timeToMove(page: Page): Promise<number> {
  await rowOf(page, 1).hover(onRow)
  await page.mouse.down()
  await rowOf(page, 4).hover({ ...onRow, force: true })
  const place = page.locator('.flow-drop-place')
  const time = await timeToChange(place, 'pointerup', () => page.mouse.up())
  await undo(page)
  return time
}

/**
 * Measures the time from a key press until the field displays the new text, and adds the time until the row
 * of the action displays the text. Leaves out the short pause in which the field waits for more keys.
 */
async function timeToType(page: Page): Promise<number> {
  await rowOf(page, 1).dblclick(onRow)
  const field = page.locator('[data-parameter=message] [contenteditable]')
  await field.click()
  const type = () => page.keyboard.press('x')
  const inField = await timeToChange(field, 'keydown', type, '[data-parameter=message]')
  const inRow = await timeToChange(field, 'focusout', () => field.blur())
  await undo(page)
  return inField + inRow
}

const editing = (what: string, timeIn: (page: Page) => Promise<number>): Benchmark => ({
  name: `long flow: ${what} among 10,000 atoms, against 100`,
  limit: 2,
  measure: async () => timeIn(await editorWith(LONG)),
  baseline: async () => timeIn(await editorWith(100)),
})

export const inserting = editing('edit, insert', timeToInsert)
export const deleting = editing('edit, delete', async (page) => (await timesToDelete(page)).removal)
export const moving = editing('edit, move', timeToMove)
export const undoing = editing('edit, undo', async (page) => (await timesToDelete(page)).undo)
export const typing = editing('edit, a key in a parameter', timeToType)

/** Opens the editor with a flow in which every action creates a variable. */
const editorOfResults = memoize(async (actionCount: number) => {
  const flow = Array.from({ length: actionCount }, (_, number) =>
    node('Data.set_variable', { variable: `amount_${number}` }),
  )
  const { page, open } = await listWith(actionCount, 'Copying', flow)
  await open()
  return page
})

async function timeToPasteAll(atoms: number): Promise<number> {
  const page = await editorOfResults(atoms)
  await rowOf(page, 0).click(onRow)
  await page.keyboard.press('Control+a')
  await page.keyboard.press('Control+c')
  const time = await timeToChange(rowOf(page, 0), 'keydown', () => page.keyboard.press('Control+v'))
  await undo(page)
  return time
}

export const copying: Benchmark = {
  // The clipboard can't store 10,000 actions, so this benchmark copies only 5,000.
  name: 'long flow: pasting 5,000 atoms into their own flow, against 2,500',
  limit: 2,
  measure: () => timeToPasteAll(LONG / 2),
  baseline: () => timeToPasteAll(LONG / 4),
}

const SCROLL_FRAMES = 120

/**
 * Scrolls from the top to the end in equal steps, one for each frame, like with the scroll bar. Resolves to a
 * time in milliseconds: the slowest 5 % of all frames take at least this long.
 */
async function measureSlowFrames(scroller: JSHandle<{ scrollTo(part: number): void }>): Promise<number> {
  const frames = await scroller.evaluate(async ({ scrollTo }, count) => {
    scrollTo(0)
    await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 500 }))
    const times: number[] = []
    let before = await new Promise(requestAnimationFrame)
    for (let step = 1; step <= count; step++) {
      scrollTo(step / count)
      const now = await new Promise(requestAnimationFrame)
      times.push(now - before)
      before = now
    }
    return times
  }, SCROLL_FRAMES)
  return frames.toSorted((a, b) => b - a)[SCROLL_FRAMES / 20 - 1] ?? NaN
}

const scrolledFlow = memoize(async () => {
  const { page, open } = await listWith(LONG, 'Scrolling')
  await open()
  return page
})

async function scrollFlow(): Promise<number> {
  const page = await scrolledFlow()
  const time = await measureSlowFrames(
    await page.locator('#listwrapper').evaluateHandle((list) => ({
      scrollTo: (part: number) => list.scrollTo(0, part * (list.scrollHeight - list.clientHeight)),
    })),
  )
  await page.locator(ROW).getByText(String(LONG), { exact: true }).waitFor()
  return time
}

const scrolledCode = memoize(async () => {
  const page = await openWindow()
  await page.goto('bare-code-editor.html')
  const lines = Array.from(
    { length: LONG },
    (_, line) => `amount_${line} = round(${line} * 1.13, 2)  # with tax`,
  )
  await page.locator('input').evaluate((source, text) => source.setAttribute('value', text), lines.join('\n'))
  await page.getByRole('button').click()
  await page.locator('.view-line [class^=mtk]:not(.mtk1)').first().waitFor()
  return page
})

async function scrollCode(): Promise<number> {
  const page = await scrolledCode()
  const time = await measureSlowFrames(await page.evaluateHandle('({ scrollTo: scrollCodeTo })'))
  await page.getByText(`amount_${LONG - 1}`).waitFor()
  return time
}

export const scrolling: Benchmark = {
  name: 'long flow: slowest twentieth of the frames scrolling 10,000 atoms, against the code editor',
  limit: 1.5,
  measure: scrollFlow,
  baseline: scrollCode,
}

/**
 * Measures the memory only once instead of in each round, because other programs on this computer don't
 * influence the result.
 */
const heapSizes = memoize(async () => {
  const { page, open, leave } = await listWith(LONG, 'Memory')
  const session = await page.context().newCDPSession(page)
  async function afterVisits(count: number): Promise<number> {
    for (let visit = 0; visit < count; visit++) await open().then(leave)
    await session.send('HeapProfiler.collectGarbage')
    return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
  }
  const sizes = { first: await afterVisits(1), last: await afterVisits(19) }
  await page.context().close()
  return sizes
})

export const memory: Benchmark = {
  name: 'long flow: memory (MB, not ms) after opening and leaving 10,000 atoms 20 times, against once',
  limit: 1.2,
  measure: async () => (await heapSizes()).last,
  baseline: async () => (await heapSizes()).first,
}
