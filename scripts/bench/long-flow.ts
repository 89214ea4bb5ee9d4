import { memoize } from 'es-toolkit'
import type { JSHandle, Locator, Page } from 'playwright'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { node, print, variable } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, runningClient, signIn } from './client.ts'
import type { Benchmark } from './row.ts'

const LONG = 10_000
const ROW = '.flow-row'
/** Locked while the rest of a long flow still loads. */
const EDITABLE_ROW = `${ROW}:not([inert] *)`

/** Ten atoms, nested as flows are. */
const passage = (number: number) => [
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

const passages = (atoms: number) => Array.from({ length: atoms / 10 }, (_, number) => passage(number)).flat()

/** A window with a new robot in its list. */
async function listWith(atoms: number, purpose: string, flow = passages(atoms)) {
  const stored = await signIn()
  const name = `${purpose} ${atoms} atoms`
  await storeRobot(clientOf((await runningClient()).port), name, flow)
  const page = await openWindow({ ...stored, i18nextLng: 'en-US' })
  await page.goto('index.html#/designer')
  const entry = page.getByRole('row', { name })
  return {
    page,
    /** Answers the time to the first rows, or those that are awaited, once all have arrived. */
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

/** From the event that `act` causes to the first frame in which the rows, or what else is watched, read otherwise. */
async function timeToChange(near: Locator, type: string, act: () => Promise<unknown>, watched = ROW) {
  await near.waitFor()
  const watch = await near.page().evaluateHandle(
    async ([type, watched]) => {
      await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 500 }))
      const read = () => [...document.querySelectorAll(watched)].map((one) => one.textContent).join()
      async function follow(): Promise<number> {
        const event = await new Promise<Event>((resolve) =>
          addEventListener(type, resolve, { capture: true, once: true }),
        )
        for (let isShown = false; !isShown;) {
          await new Promise(requestAnimationFrame)
          isShown = read() !== before
          // The frame is drawn between its callbacks and the next task. That must be this one: the browser's tools,
          // which only tests have, first unpack a long answer once more for themselves.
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

/** A window that has loaded the editor's code before, which would hide the difference. */
const usedList = memoize(async (atoms: number) => {
  const list = await listWith(atoms, 'Opening')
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

/** Each leaves the flow as it found it. */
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

/** Into the field and on into the row's sentence, without the pause in which the field waits for more keys. */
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

/** In which every atom gives a result of the same kind. */
const editorOfResults = memoize(async (atoms: number) => {
  const flow = Array.from({ length: atoms }, (_, number) =>
    node('Data.set_variable', { variable: `amount_${number}` }),
  )
  const { page, open } = await listWith(atoms, 'Copying', flow)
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
  // The clipboard holds no 10,000.
  name: 'long flow: pasting 5,000 atoms into their own flow, against 2,500',
  limit: 2,
  measure: () => timeToPasteAll(LONG / 2),
  baseline: () => timeToPasteAll(LONG / 4),
}

const SCROLL_FRAMES = 120

/**
 * From top to end in equal steps, one a frame, as with the scroll bar. Answers the time that the slowest twentieth
 * of the frames take at least.
 */
async function slowFrames(scroller: JSHandle<{ scrollTo(part: number): void }>): Promise<number> {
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
  const time = await slowFrames(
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
  const time = await slowFrames(await page.evaluateHandle('({ scrollTo: scrollCodeTo })'))
  await page.getByText(`amount_${LONG - 1}`).waitFor()
  return time
}

export const scrolling: Benchmark = {
  name: 'long flow: slowest twentieth of the frames scrolling 10,000 atoms, against the code editor',
  limit: 1.5,
  measure: scrollFlow,
  baseline: scrollCode,
}

/** Once for all rounds, since it doesn't depend on what else the machine does. */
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
