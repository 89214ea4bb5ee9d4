import type { Page } from 'playwright'
import { openWindow } from './client.ts'
import type { Benchmark } from './benchmark.ts'

const PIECES = 2000
const TIMED = 100
const WARM_UP = 500

/**
 * Asks a question in the chat. The answer doesn't come from a server: the benchmark writes it to the returned
 * stream.
 */
async function ask(page: Page) {
  const stream = await page.evaluateHandle(() => {
    const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
    window.fetch = async () => new Response(readable, { headers: { 'Content-Type': 'text/event-stream' } })
    return writable.getWriter()
  })
  await page.getByRole('textbox').fill('Tell me all')
  await page.keyboard.press('Enter')
  const answer = page.locator('[aria-busy=true] .markdown-view')
  await answer.waitFor({ state: 'attached' })
  return { stream, answer }
}

/**
 * Measures how long it takes to display 100 pieces of an answer, as a language model sends them. `first` is
 * the index of the first measured piece.
 */
async function timeAnswer(page: Page, first: number): Promise<number> {
  const { stream, answer } = await ask(page)
  return answer.evaluate(
    async (view, { writer, from, to }) => {
      let start = 0
      for (let piece = 0; piece < to; piece++) {
        if (piece === from) start = performance.now()
        const content = piece % 40 === 39 ? 'the **end**.\n\n' : `word${piece} `
        const event = `data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`
        await new Promise((shown) => {
          const observer = new MutationObserver(() => shown(observer.disconnect()))
          observer.observe(view, { childList: true, subtree: true })
          void writer.write(new TextEncoder().encode(event))
        })
        view.getBoundingClientRect()
      }
      return performance.now() - start
    },
    { writer: stream, from: first, to: first + TIMED },
  )
}

async function timePiecesFrom(first: number): Promise<number> {
  const page = await openWindow()
  await page.goto('multichat.html')
  // In a new page, the first pieces of an answer would take longer, because the browser still has to compile
  // the code. So display another answer first, and hide it afterwards.
  await timeAnswer(page, WARM_UP)
  await page
    .getByRole('button')
    .filter({ hasText: /Stop responding|停止/ })
    .click()
  await page.locator('article[aria-busy=false]').evaluate((turn) => (turn.style.display = 'none'))
  const time = await timeAnswer(page, first)
  await page.context().close()
  return time
}

export const longAnswer: Benchmark = {
  name: "the last hundred pieces of a chat's answer of 2,000, against the first hundred",
  limit: 2,
  measure: () => timePiecesFrom(PIECES - TIMED),
  baseline: () => timePiecesFrom(0),
}

const PIECE_PAUSE_MS = 10

/**
 * Measures how long it takes to display a whole answer. The lines of the answer are sent as fast as a quick
 * language model writes them.
 */
async function timeLines(start: string, line: string): Promise<number> {
  const page = await openWindow()
  await page.goto('multichat.html')
  const { stream, answer } = await ask(page)
  const time = await answer.evaluate(
    async (view, { writer, pieces, pause }) => {
      const begin = performance.now()
      for (const content of pieces) {
        const event = `data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`
        void writer.write(new TextEncoder().encode(event))
        await new Promise((resolve) => setTimeout(resolve, pause))
      }
      while (!view.textContent.includes('the end')) await new Promise(requestAnimationFrame)
      view.getBoundingClientRect()
      return performance.now() - begin
    },
    {
      writer: stream,
      pieces: [start + line.repeat(1000), ...Array<string>(200).fill(line), line.replace('some', 'the end')],
      pause: PIECE_PAUSE_MS,
    },
  )
  await page.context().close()
  return time
}

export const longTable: Benchmark = {
  name: "a chat's answer that is a table of 1,200 rows / that is as many paragraphs",
  limit: 3,
  measure: () => timeLines('| a | b | c |\n|-|-|-|\n', '| some words | in three | columns |\n'),
  baseline: () => timeLines('', 'some words in three columns\n\n'),
}
