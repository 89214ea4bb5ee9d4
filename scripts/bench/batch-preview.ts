/*
 * Compares how soon a scraping preview and a bare grid page show their first cell when both
 * receive the same 10,000 by 50 cells. A stubbed request supplies the element's details, and a
 * fake WebSocket replies to whatever the page sends. The clock runs inside the page, from this
 * reply until the first row contains the text of the first cell.
 */
import { range } from 'es-toolkit'
import { openWindow } from './client.ts'
import type { Benchmark } from './benchmark.ts'

const rows = range(10_000)
const columns = range(50)
const cell = (row: number, column: number) => `cell ${row}.${column}`

/**
 * Measures how many milliseconds it takes until a page displays the first cell of the scraped data, after it
 * has received this data from the engine.
 */
async function timeToPreview(address: string, answer: unknown): Promise<number> {
  const page = await openWindow({ i18nextLng: 'en-US' })
  await page.setViewportSize({ width: 580, height: 480 })
  const elementData = JSON.stringify({ app: 'chrome', type: 'web', path: { produceType: 'table' } })
  const json = { code: '000000', data: { name: 'Large', elementData } }
  await page.route('**/api/robot/element/detail*', (route) => route.fulfill({ json }))
  // Init scripts run before the page's own scripts, so the page already finds the replaced
  // WebSocket.
  await page.addInitScript((data) => {
    class AnsweringSocket {
      static readonly OPEN = 1
      readyState = 1
      onopen?: () => void
      onmessage?: (event: { data: string }) => void
      constructor() {
        // Wait until the empty grid has been drawn.
        setTimeout(() => this.onopen?.(), 500)
      }
      send() {
        // Set the mark before delivering the data, so that the work `onmessage` does synchronously
        // is counted.
        performance.mark('answered')
        this.onmessage?.({ data })
      }
      close() {}
    }
    Object.assign(window, { WebSocket: AnsweringSocket })
  }, JSON.stringify(answer))
  await page.goto(address)
  const shown = await page.waitForFunction(
    (text) =>
      document.querySelector('.vxe-body--row')?.textContent.includes(text) &&
      performance.measure('shown', 'answered').duration,
    cell(0, 0),
  )
  const time = Number(await shown.jsonValue())
  await page.context().close()
  return time
}

export const batchPreview: Benchmark = {
  name: 'a scraping preview of 10,000 rows by 50 columns / in the bare data grid',
  limit: 1.3,
  measure() {
    // These values are grouped by column, those of the baseline by row: `cell 7.3` is
    // `values[3].value[7]` here, and `c3` of row 7 there.
    const values = columns.map((column) => ({ value: rows.map((row) => cell(row, column)) }))
    const answer = { key: 'success', data: JSON.stringify({ produceType: 'table', values }) }
    return timeToPreview('batch.html?robotId=1&elementId=1&isEdit=true', answer)
  },
  baseline: () =>
    timeToPreview(
      'bare-wide-grid.html',
      rows.map((row) => Object.fromEntries(columns.map((column) => [`c${column}`, cell(row, column)]))),
    ),
}
